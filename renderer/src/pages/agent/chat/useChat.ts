import {
  type RefObject,
  useCallback,
  useContext,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { useTranslation } from 'react-i18next';
import { errorMessage } from '#page/api/errorMessage.ts';
import { ShownTabContext } from '#page/app/context/TabsContext.tsx';
import { inPresentLanguage } from '#page/app/context/agent/splitInjectedPrompt.ts';
import { useToast } from '#page/components/useToast.tsx';
import type { ChatAttachment } from '../attachments/attachment.ts';
import { type Attachments, useAttachments } from '../attachments/useAttachments.ts';
import { type SentPrompt, splitSentPrompt } from '../scope/sentPrompt.ts';
import type { AgentChatProps } from './AgentChatProps.ts';
import type { Conversation } from './conversation/Conversation.ts';
import type { Question } from './conversation/question.ts';
import { pageConversations } from './pageConversations.ts';

export interface Chat {
  conversation: Conversation;
  /** Changes with the conversation, but not when a new one gets its session. */
  conversationKey: number;
  /** How many questions have been asked in this chat. */
  asked: number;
  input: string;
  setInput: (text: string) => void;
  field: RefObject<HTMLTextAreaElement | null>;
  attachments: Attachments;
  /** Asks what could be asked next, about what the last question was about. */
  askNext: (text: string) => void;
  /** Answers the last question anew, about the accounts and the time that are chosen for it by now. */
  regenerate: () => void;
  /** Asks what is in the input. */
  submit: () => Promise<void>;
  /** Puts this into the input, behind what was typed, and goes there. */
  draft: (text: string) => void;
}

/** Under which a tab keeps a question that hasn't been sent. */
export const TYPED_QUESTION = 'typed question';

const asTyped = (question: string) => question;

/** A table from a spreadsheet may begin with an empty cell: without its tab all headings would stand one column too far left. */
const withoutMargins = (text: string) => text.trimEnd().replace(/^(?:\s*\n)? */, '');

/** Asked about what the user chooses in the chat itself; a page beside it changes without regard to what was asked. */
const isScoped = ({ question, about, context }: SentPrompt) =>
  question !== undefined && about !== undefined && context === undefined;

/** What a chat has of its own: the conversation that it shows, and its input. */
export function useChat(props: AgentChatProps): Chat {
  const { sessionId = null, firstQuestion, engine, surface, domainId, bill, currency } = props;
  const { ephemeralSession: ephemeral, preparePrompt = asTyped } = props;
  const { t } = useTranslation('agent');
  const toast = useToast();
  const conversations = pageConversations();

  const pick = () => (sessionId ? conversations.of(sessionId) : conversations.begin());
  const [shown, setShown] = useState(() => ({ sessionId, conversation: pick(), key: 0 }));
  if (shown.sessionId !== sessionId) {
    const conversation = pick();
    setShown({ sessionId, conversation, key: shown.key + (conversation === shown.conversation ? 0 : 1) });
  }
  const { conversation } = shown;
  const onScreen = useRef<Conversation>(null);
  useLayoutEffect(() => {
    onScreen.current = conversation;
    const hide = conversations.show(conversation);
    return () => {
      onScreen.current = null;
      hide();
    };
  }, [conversations, conversation]);

  // Who looks something up on another page of the tab finds the question as it was left.
  const kept = useContext(ShownTabContext)?.kept;
  const [input, showInput] = useState(() => (kept?.get(TYPED_QUESTION) ?? '') as string);
  // Read by who sends or gives back, before the next drawing.
  const typed = useRef(input);
  const setInput = useCallback(
    (text: string) => {
      typed.current = text;
      kept?.set(TYPED_QUESTION, text);
      showInput(text);
    },
    [kept],
  );
  const field = useRef<HTMLTextAreaElement>(null);
  const attachments = useAttachments(kept);

  const [asked, setAsked] = useState(0);
  const present = { preparePrompt, domainId, bill, currency };
  /** What the latest question of this chat was about. */
  const latest = useRef<{ conversation: Conversation; prompt: string; about: typeof present }>(null);
  const ask = (text: string, files: readonly ChatAttachment[] = [], about = present) => {
    const prompt = about.preparePrompt(text);
    latest.current = { conversation, prompt, about };
    setAsked(now => now + 1);
    const document = files.find(({ kind }) => kind !== 'image');
    conversation.ask({
      text,
      prompt,
      title: splitSentPrompt(text).label || (document?.name ?? t('chat.attachment')),
      attachments: files,
      engine,
      surface,
      domainId: about.domainId,
      bill: about.bill,
      currency: about.currency,
      ephemeral,
      asker: {
        takeBack: (question: Question) => {
          // Pages of figures that a view has asked about itself are nothing to type on.
          const isTyped = splitSentPrompt(question.text).question !== undefined;
          if (!isTyped || onScreen.current !== conversation || typed.current.trim()) return false;
          setInput(question.text);
          attachments.replace(question.attachments);
          return true;
        },
        fail: (step, error) => toast.error(errorMessage(error) || t(`chat.trace.${step}Failed`)),
      },
    });
  };

  // What was asked beside a page stays about that: the user may look at another one by now. The conversation may also have
  // gone on in another tab, or in the panel.
  const askNext = (text: string) => {
    const { lastQuestion } = conversation;
    const own = latest.current?.conversation === conversation ? latest.current : undefined;
    const isKept = own && lastQuestion.endsWith(own.prompt) && !isScoped(splitSentPrompt(lastQuestion));
    ask(text, [], isKept ? own.about : present);
  };
  const regenerate = useCallback(() => {
    const { lastQuestion } = conversation;
    const sent = splitSentPrompt(lastQuestion);
    const { preamble, question = '' } = sent;
    const asked = isScoped(sent)
      ? { prompt: preamble + preparePrompt(question), domainId }
      : { prompt: preamble + inPresentLanguage(lastQuestion.slice(preamble.length)) };
    void conversation.regenerate({ ...asked, currency });
  }, [conversation, preparePrompt, currency, domainId]);

  // A chat in another tab meanwhile comes back with its effects run anew.
  const isBegun = useRef(false);
  const begin = useEffectEvent(() => {
    if (firstQuestion && !isBegun.current) ask(firstQuestion);
    isBegun.current = true;
  });
  useEffect(() => begin(), []);

  const isSubmitting = useRef(false);
  const submit = async () => {
    if (isSubmitting.current) return;
    isSubmitting.current = true;
    const files = await attachments.settled();
    isSubmitting.current = false;
    const { loading } = conversation.get();
    if (onScreen.current !== conversation || loading) return;
    const text = withoutMargins(typed.current);
    if (!text && files.length === 0) {
      conversation.resume();
      return;
    }
    setInput('');
    attachments.replace([]);
    ask(text, files);
  };

  // What was typed stays in front of a starter; the next starter replaces the one before.
  const drafted = useRef({ behind: '', input: '' });
  const draft = useCallback(
    (text: string) => {
      const { behind, input: before } = drafted.current;
      const own = typed.current === before ? behind : typed.current.trimEnd();
      const next = own ? `${own}\n${text}` : text;
      drafted.current = { behind: own, input: next };
      setInput(next);
      field.current?.focus();
    },
    [setInput],
  );

  return {
    conversation,
    conversationKey: shown.key,
    asked,
    input,
    setInput,
    field,
    attachments,
    askNext,
    regenerate,
    submit,
    draft,
  };
}
