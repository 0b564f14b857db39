/*
 * Shows the questions that are still to be sent, in their order, under a heading with their number
 * that can be folded and starts open. Each line names the attached files and can be cancelled,
 * which is left to the caller.
 */
import { Circle, ListTodo, Paperclip, X } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { IconButton } from '#page/components/IconButton.tsx';
import type { Question } from './conversation/question.ts';
import {
  Trace,
  TraceCollapsible,
  TraceCollapsibleContent,
  TraceCollapsibleTrigger,
  TraceDescription,
  TraceIcon,
  TraceLine,
  TraceTitle,
} from './primitives/Trace.tsx';

interface QueuedQuestionsProps {
  /**
   * The transcript draws this for a queue with at least one question; an empty one would leave a
   * heading with 0.
   */
  queue: readonly Question[];
  /**
   * Has to be given the very object from the queue: `cancelQueued` compares by identity, so a copy
   * would remove nothing. This also lets one of two questions with the same text go while the
   * other stays.
   */
  onCancel: (question: Question) => void;
}

/** The questions that wait for the answers before them. */
export function QueuedQuestions({ queue, onCancel }: QueuedQuestionsProps) {
  const { t } = useTranslation('agent');
  // Lines show the `title` of a question, which is a field apart from the `prompt` that is sent.
  // Its line breaks are kept.
  return (
    <Trace>
      <TraceCollapsible defaultOpen>
        <TraceCollapsibleTrigger className="w-fit">
          <TraceLine className="w-fit">
            <TraceIcon>
              <ListTodo />
            </TraceIcon>
            <TraceTitle>{t('chat.queued')}</TraceTitle>
            <TraceDescription>{queue.length}</TraceDescription>
          </TraceLine>
        </TraceCollapsibleTrigger>
        <TraceCollapsibleContent>
          {queue.map((question, index) => (
            // The same question may wait twice.
            <TraceLine key={index} status="pending">
              <TraceIcon>
                <Circle />
              </TraceIcon>
              <TraceTitle className="whitespace-pre-line" title={question.title}>
                {question.title}
              </TraceTitle>
              {question.attachments.length > 0 && (
                <TraceDescription className="flex items-center gap-1">
                  <Paperclip aria-hidden className="size-3.5" />
                  {question.attachments.map(({ name }) => name).join(', ')}
                </TraceDescription>
              )}
              <IconButton className="size-6" label={t('chat.cancelQueued')} onClick={() => onCancel(question)}>
                <X aria-hidden className="size-3.5" />
              </IconButton>
            </TraceLine>
          ))}
        </TraceCollapsibleContent>
      </TraceCollapsible>
    </Trace>
  );
}
