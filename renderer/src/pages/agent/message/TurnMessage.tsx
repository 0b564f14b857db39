/*
 * Draws one turn of the conversation and picks the layout by its role. A question is taken apart
 * by splitSentPrompt into attachment chips and a bubble with the typed text. An answer is split
 * from its error by splitAssistantError and stacked in a fixed order: plan, activity, text, error,
 * blocks, notice, footer. Whether `live` is given decides if the answer counts as being written,
 * and that flag is handed down to the plan, the activity and the text.
 */
import { FileText, TriangleAlert } from 'lucide-react';
import { memo, type ReactNode } from 'react';
import { stripToolMarkup } from '#common/stripToolMarkup.ts';
import { alertVariants } from '#page/components/Alert.tsx';
import {
  Attachment,
  AttachmentContent,
  AttachmentGroup,
  AttachmentMedia,
  AttachmentTitle,
} from '../chat/primitives/Attachment.tsx';
import { Bubble, BubbleContent, Message, MessageContent } from '../chat/primitives/Message.tsx';
import type { LiveMeters, Turn } from '../chat/turns.ts';
import { splitSentPrompt } from '../scope/sentPrompt.ts';
import { AgentActivity } from './activity/AgentActivity.tsx';
import { AgentPlanView } from './activity/AgentPlanView.tsx';
import { AnswerText } from './AnswerText.tsx';
import { BlockRenderer } from './blocks/BlockRenderer.tsx';
import { DrawnNearby } from './DrawnNearby.tsx';
import { splitAssistantError } from './splitAssistantError.ts';
import { TurnFooter } from './TurnFooter.tsx';
import { UserMessage } from './UserMessage.tsx';

export interface TurnMessageProps {
  /**
   * TurnMessage is memoised without a comparison of its own, so a changed turn has to arrive as a
   * new object; one altered in place would not be redrawn.
   */
  turn: Turn;
  /** Given for the answer that is being written, and for no other. */
  live?: LiveMeters;
  /** Id of the engine's mark. */
  engineLogo?: string;
  /** Opens a link; otherwise the system's browser does. */
  onBrowse?: (url: string) => void;
  /** What can be done with the last answer: at the end of its footer's line, or in a line of its own without a footer. */
  actions?: ReactNode;
  /** Far from where the conversation opens: drawn when it comes near the view. */
  deferred?: boolean;
}

/** One question or answer, from its plan to its footer, at the full width of the conversation's column. */
export const TurnMessage = memo(function TurnMessage({ deferred = false, ...props }: TurnMessageProps) {
  // Questions are drawn at once: `deferred`, `live`, `actions` and the other props have no effect
  // on them.
  if (props.turn.role === 'user') return <Question turn={props.turn} />;
  // `deferred` was taken out of the props above, so the spread hands Answer just what its type
  // allows.
  return (
    <DrawnNearby deferred={deferred} text={props.turn.text}>
      <Answer {...props} />
    </DrawnNearby>
  );
});

/**
 * The empty defaults let a turn without attachments be counted and mapped below without further
 * checks.
 */
function Question({ turn: { text, images = [], docNames = [] } }: { turn: Turn }) {
  // `texts` holds names that become chips; the rest, with the label and context, goes to
  // UserMessage as it is.
  const { texts, ...prompt } = splitSentPrompt(text);
  // Document names come first, then those found in the prompt. Chips are keyed by position, so the
  // same name twice gives two chips.
  const named = [...docNames, ...texts];
  // The group appears if there is at least one image or name: one image and two names count as 3.
  // The bubble needs a label, so a question made of images alone shows no empty bubble.
  return (
    <Message align="end" className="select-text">
      <MessageContent>
        {images.length + named.length > 0 && (
          <AttachmentGroup className="items-end justify-end">
            {images.map((image, index) => (
              <Attachment key={index} className="size-14 overflow-hidden p-0">
                <img src={image} alt="" className="size-full object-cover" />
              </Attachment>
            ))}
            {named.map((name, index) => (
              <Attachment key={index} title={name} className="pr-2.5">
                <AttachmentMedia>
                  <FileText aria-hidden />
                </AttachmentMedia>
                <AttachmentContent>
                  <AttachmentTitle>{name}</AttachmentTitle>
                </AttachmentContent>
              </Attachment>
            ))}
          </AttachmentGroup>
        )}
        {prompt.label && (
          <Bubble variant="muted" align="end">
            <BubbleContent className="text-[15px] leading-6">
              <UserMessage {...prompt} />
            </BubbleContent>
          </Bubble>
        )}
      </MessageContent>
    </Message>
  );
}

function Answer({ turn, live, engineLogo, onBrowse, actions }: Omit<TurnMessageProps, 'deferred'>) {
  // Tested against undefined and not for its contents, so meters that still stand at zero count as
  // running too.
  const running = live !== undefined;
  // Either part may be empty, and each is drawn if it has text. AgentActivity makes the same split
  // to learn whether the answer has begun, so both must keep using the same function.
  const { answer, systemError } = splitAssistantError(turn);
  // Plan and activity can both draw nothing; their wrapper is then empty and hidden by
  // `empty:hidden`, which keeps the column from spending a gap on it. Tool markup is stripped
  // before AnswerText gets the text. The notice depends on `running` and goes away with the end of
  // the run, while an error stays with the turn.
  return (
    <Message className="select-text">
      <MessageContent>
        <Bubble variant="ghost" className="w-full">
          <BubbleContent className="flex flex-col gap-2.5">
            <div className="empty:hidden">
              {turn.plan && <AgentPlanView plan={turn.plan} running={running} />}
              <AgentActivity turn={turn} running={running} onBrowse={onBrowse} />
            </div>
            {answer && (
              <AnswerText
                source={stripToolMarkup(answer)}
                live={running}
                onBrowse={onBrowse}
                observedLinks={turn.sources}
              />
            )}
            {systemError && (
              <output className={alertVariants({ variant: 'destructive' })}>
                <TriangleAlert aria-hidden />
                <span className="wrap-anywhere whitespace-pre-wrap">{systemError}</span>
              </output>
            )}
            {turn.blocks.map((block, index) => (
              <BlockRenderer key={index} block={block} />
            ))}
            {running && turn.notice && (
              <output className={alertVariants({ variant: 'warning' })}>
                <TriangleAlert aria-hidden />
                <span className="wrap-anywhere whitespace-pre-wrap">{turn.notice}</span>
              </output>
            )}
            <TurnFooter turn={turn} live={live} engineLogo={engineLogo} actions={actions} />
          </BubbleContent>
        </Bubble>
      </MessageContent>
    </Message>
  );
}
