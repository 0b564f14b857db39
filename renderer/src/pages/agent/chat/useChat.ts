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
import { useToast } from '#page/components/useToast.tsx';
import type { ChatAttachment } from '../attachments/attachment.ts';
import { type Attachments, useAttachments } from '../attachments/useAttachments.ts';
import { splitSentPrompt } from '../scope/sentPrompt.ts';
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
  /** Asks this, now or as soon as it can be. */
  ask: (text: string) => void;
  /** Asks what is in the input. */
  submit: () => Promise<void>;
  /** Puts this into the input and goes there. */
  draft: (text: string) => void;
}

/** Under which a tab keeps a question that hasn't been sent. */
const TYPED_QUESTION = 'typed question';

/** A table from a spreadsheet may begin with an empty cell: without its tab all headings would stand one column too far left. */
const withoutMargins = (text: string) => text.trimEnd().replace(/^(?:\s*\n)? */, '');

/** What a chat has of its own: the conversation that it shows, and its input. */
export function useChat(props: AgentChatProps): Chat {
  const { sessionId = null, firstQuestion, engine, surface, domainId } = props;
  const { ephemeralSession: ephemeral, preparePrompt = text => text } = props;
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
  const ask = (text: string, files: readonly ChatAttachment[] = []) => {
    setAsked(now => now + 1);
    const document = files.find(({ kind }) => kind !== 'image');
    conversation.ask({
      text,
      prompt: preparePrompt(text),
      title: splitSentPrompt(text).label || (document?.name ?? t('chat.attachment')),
      attachments: files,
      engine,
      surface,
      domainId,
      ephemeral,
      asker: {
        takeBack: (question: Question) => {
          // Pages of figures that a view has asked about itself are nothing to type on.
          const isTyped = splitSentPrompt(question.text).context === undefined;
          if (!isTyped || onScreen.current !== conversation || typed.current.trim()) return false;
          setInput(question.text);
          attachments.replace(question.attachments);
          return true;
        },
        fail: (step, error) => toast.error(errorMessage(error) || t(`chat.trace.${step}Failed`)),
      },
    });
  };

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

  const draft = useCallback(
    (text: string) => {
      setInput(text);
      field.current?.focus();
    },
    [setInput],
  );

  return { conversation, conversationKey: shown.key, asked, input, setInput, field, attachments, ask, submit, draft };
}
