/*
 * Draws a conversation from its state: a skeleton, a read error, the empty state, or the turns
 * followed by whatever still waits. `ChatTranscript` subscribes to the conversation and picks one
 * of these; the rows sit in a scroller that follows the growing answer. What can be done next
 * hangs on the last turn, or on a line of its own when that turn is a question nobody answered.
 * Actions go back to the conversation itself, while drafts and logins are handed up to the owner
 * of the chat.
 */
import { LogIn, RotateCw, TriangleAlert } from 'lucide-react';
import { memo, type ReactNode, useEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '#page/components/Button.tsx';
import { cn } from '#page/components/classNames.ts';
import { QueryErrorState } from '#page/components/QueryErrorState.tsx';
import { Skeleton } from '#page/components/Skeleton.tsx';
import { PromptCard } from '../message/PromptCard.tsx';
import { TurnMessage, type TurnMessageProps } from '../message/TurnMessage.tsx';
import type { AgentChatProps } from './AgentChatProps.ts';
import type { Conversation } from './conversation/Conversation.ts';
import { EmptyChat } from './EmptyChat.tsx';
import {
  MessageScroller,
  MessageScrollerButton,
  MessageScrollerContent,
  MessageScrollerItem,
  MessageScrollerProvider,
  MessageScrollerViewport,
  useMessageScroller,
} from './primitives/MessageScroller.tsx';
import { TraceIcon, TraceLine, TraceTitle } from './primitives/Trace.tsx';
import { QueuedQuestions } from './QueuedQuestions.tsx';
import type { Chat } from './useChat.ts';
import { useConversation } from './useConversation.ts';

/** So many turns fill the window where a conversation opens. */
const AT_ONCE = 6;

/**
 * These props are compared one by one by `memo`, so a value made anew on each draw would redraw
 * its row. That is why `live` and `actions` are given to the last turn and stay `undefined` and
 * `false` for the earlier ones.
 */
interface TurnItemProps extends TurnMessageProps {
  messageId: string;
  className: string;
}

/** An answer that grows draws itself alone. */
const TurnItem = memo(function TurnItem({ messageId, className, ...message }: TurnItemProps) {
  // A question is the anchor for scrolling, so that a conversation opens at the last question
  // rather than somewhere within its answer.
  return (
    <MessageScrollerItem messageId={messageId} scrollAnchor={message.turn.role === 'user'} className={className}>
      <TurnMessage {...message} />
    </MessageScrollerItem>
  );
});

/** Who asks wants to see the answer, wherever the view was. */
function GoToAsked({ asked }: Pick<Chat, 'asked'>) {
  // The hook is called in a component of its own because `ChatTranscript` renders the provider
  // itself and so stands above it.
  const { scrollTo } = useMessageScroller();
  const seen = useRef(asked);
  // The ref starts with the current `asked`, so mounting doesn't scroll. A new `scrollTo` runs the
  // effect again, but then `seen` equals `asked` and the view stays where it is.
  useEffect(() => {
    if (seen.current !== asked) scrollTo('end');
    seen.current = asked;
  }, [asked, scrollTo]);
  return null;
}

interface LastActionsProps {
  conversation: Conversation;
  compact: boolean;
  onRelogin: (engine: string) => void;
}

/** What can be done with the last answer, or about a missing one. */
function LastActions({ conversation, compact, onRelogin }: LastActionsProps) {
  const { t } = useTranslation('agent');
  // Read without a subscription: the transcript draws this anew whenever the turns change. The
  // value names the engine to log in to, and without one the button is left out.
  const relogin = conversation.get().turns.at(-1)?.relogin;
  const look = 'h-6 gap-1 px-1.5 text-caption font-normal last:-mr-1.5 [&_svg]:size-3.5!';
  return (
    <>
      {relogin && (
        <Button size="sm" variant="ghost" className={look} onClick={() => onRelogin(relogin)}>
          <LogIn aria-hidden />
          {t('chat.relogin')}
        </Button>
      )}
      {conversation.canRegenerate && (
        <Button
          size="sm"
          variant="ghost"
          className={look}
          aria-label={t('chat.regenerate')}
          title={compact ? t('chat.regenerate') : undefined}
          onClick={() => void conversation.regenerate()}
        >
          <RotateCw aria-hidden />
          {!compact && t('chat.regenerate')}
        </Button>
      )}
    </>
  );
}

/** Grey lines in the shape of a question and its answer. */
function TranscriptSkeleton({ className }: { className: string }) {
  const { t } = useTranslation('common');
  return (
    <output aria-busy aria-label={t('state.loading')} className={cn('flex flex-col gap-3', className)}>
      <Skeleton className="ml-auto h-9 w-2/5" />
      <Skeleton className="mt-3 h-4 w-4/5" />
      <Skeleton className="h-4 w-3/5" />
      <Skeleton className="h-4 w-2/3" />
    </output>
  );
}

interface ChatTranscriptProps extends AgentChatProps, Pick<Chat, 'conversation' | 'asked'> {
  /** Puts a question into the input. */
  onDraft: (question: string) => void;
  /**
   * `AgentChat` passes its state setter here, which React keeps the same, so this prop doesn't
   * defeat the `memo` when the typed text changes.
   */
  onRelogin: (engine: string) => void;
}

/** All that has been said, down to what waits for an answer. What is typed below doesn't draw it anew. */
export const ChatTranscript = memo(function ChatTranscript({
  conversation,
  asked,
  onDraft,
  onRelogin,
  ...props
}: ChatTranscriptProps) {
  const { t } = useTranslation('agent');
  const { compact = false, engineLogo, onBrowse } = props;
  const turns = useConversation(conversation, 'turns');
  const live = useConversation(conversation, 'live');
  const loading = useConversation(conversation, 'loading');
  const failure = useConversation(conversation, 'failure');
  const queue = useConversation(conversation, 'queue');
  const prompts = useConversation(conversation, 'prompts');
  // Message ids turn from `draft-0` into, say, `s1-0` once the first question has its session. The
  // React key of a turn is its index alone, so the rows aren't mounted anew by that.
  const sessionId = useConversation(conversation, 'sessionId') ?? 'draft';

  // The scroll bar's room at both sides is part of the padding.
  const row = cn('mx-auto w-full max-w-195', compact ? 'px-1 py-2' : 'px-1.5 py-2.5');
  // Makes a row for what isn't a turn. The `id` must be unique among those rows, as it serves both
  // as React key and as part of the message id.
  const item = (id: string, content: ReactNode) => (
    <MessageScrollerItem key={id} messageId={`${sessionId}-${id}`} className={row}>
      {content}
    </MessageScrollerItem>
  );
  // Neither an answer nor a read is under way, so the turns can be judged as they stand.
  const isSettled = !live && !loading;
  const last = turns.at(-1);
  // A question at the end is normal while its answer is awaited. With `live` null and `loading`
  // false, turns that end in a question mean that its answer never came.
  const isInterrupted = isSettled && last?.role === 'user';
  // One element for two places: under the last answer, or in the line that reports the
  // interruption. The conditions below are opposites, so it is never drawn twice.
  const actions = isSettled && last && (
    <LastActions conversation={conversation} compact={compact} onRelogin={onRelogin} />
  );

  // A waiting question counts as content: with no turns and one question in the queue, the list is
  // drawn even while the stored messages are being read.
  const hasNothing = turns.length === 0 && queue.length === 0;
  let content: ReactNode;
  // The order matters: an ongoing read comes before an error, and an error before the empty state,
  // so that a conversation that couldn't be read doesn't look like a new one.
  if (hasNothing && loading) content = <TranscriptSkeleton className={row} />;
  else if (hasNothing && failure !== null) {
    // Trying again clears `failure` as the read begins, so the error disappears before the result
    // is known.
    content = (
      <div className={row}>
        <QueryErrorState error={failure} onRetry={() => conversation.read()} />
      </div>
    );
  } else if (hasNothing) {
    // The remaining props are passed on for the empty state, which takes the engine, the settings
    // callback and the starters from them.
    content = (
      <div className={cn(row, 'flex flex-1 flex-col')}>
        <EmptyChat {...props} onDraft={onDraft} />
      </div>
    );
  } else {
    // Rows follow the order in time: what was said, what became of it, what waits to be asked.
    // Requests of the agent come last, nearest to the input.
    content = (
      <>
        {turns.map((turn, index) => {
          // For ten turns, `deferred` below holds for indexes 0 to 3, and the last six are drawn
          // at once. With six or fewer, none is deferred.
          const isLast = turn === last;
          return (
            <TurnItem
              key={index}
              messageId={`${sessionId}-${index}`}
              className={row}
              turn={turn}
              live={(isLast && live) || undefined}
              engineLogo={engineLogo}
              onBrowse={onBrowse}
              actions={isLast && !isInterrupted && actions}
              deferred={index < turns.length - AT_ONCE}
            />
          );
        })}
        {isInterrupted &&
          item(
            'interrupted',
            <TraceLine>
              <TraceIcon>
                <TriangleAlert />
              </TraceIcon>
              <TraceTitle>{t('chat.trace.incomplete')}</TraceTitle>
              {actions}
            </TraceLine>,
          )}
        {/* Who hasn't connected anything yet needs that more than the reason why one of the tools can't answer. */}
        {isSettled && last?.error && props.noEngine && item('noEngine', <EmptyChat {...props} onDraft={onDraft} />)}
        {queue.length > 0 &&
          item('queue', <QueuedQuestions queue={queue} onCancel={question => conversation.cancelQueued(question)} />)}
        {prompts.map(request =>
          item(
            request.promptId,
            <PromptCard request={request} onRespond={response => conversation.respond(request.promptId, response)} />,
          ),
        )}
      </>
    );
  }
  // `GoToAsked` stands outside `content`, so it stays mounted while the empty state gives way to
  // the first question. Mounted along with the turns, it would start with the new `asked` and miss
  // that scroll.
  return (
    <MessageScrollerProvider autoScroll defaultScrollPosition="last-anchor">
      <MessageScroller>
        <MessageScrollerViewport>
          <MessageScrollerContent className={compact ? 'py-2' : 'py-4'}>{content}</MessageScrollerContent>
        </MessageScrollerViewport>
        {!hasNothing && <MessageScrollerButton />}
        <GoToAsked asked={asked} />
      </MessageScroller>
    </MessageScrollerProvider>
  );
});
