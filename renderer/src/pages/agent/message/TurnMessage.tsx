import type { ReactNode } from 'react';
import { splitInjectedPrompt } from '#page/app/context/agent/splitInjectedPrompt.ts';
import { MarkdownContent } from '../chat/MarkdownContent.tsx';
import { ToolSteps } from '../chat/ToolSteps.tsx';
import type { LiveMeters, Turn } from '../chat/turns.ts';

export interface TurnMessageProps {
  turn: Turn;
  /** Given for the answer that is being written, and for no other. */
  live?: LiveMeters;
  /** Id of the engine's mark. */
  engineLogo?: string;
  /** Opens a link; otherwise the system's browser does. */
  onBrowse?: (url: string) => void;
  /** What can be done with the last answer: at the end of its footer's line, or in a line of its own without a footer. */
  actions?: ReactNode;
}

/** One question or answer, from its plan to its footer, at the full width of the conversation's column. */
export function TurnMessage({ turn: { role, text, toolSteps = [], error }, actions }: TurnMessageProps) {
  if (role === 'user') {
    return (
      <p className="ml-auto w-fit max-w-[80%] rounded-lg bg-secondary px-3.5 py-2 wrap-break-word whitespace-pre-wrap">
        {splitInjectedPrompt(text).label}
      </p>
    );
  }
  return (
    <div className="flex min-w-0 flex-col gap-2">
      <ToolSteps steps={toolSteps} />
      {error ? (
        <p className="wrap-break-word whitespace-pre-wrap text-destructive">{text}</p>
      ) : (
        <MarkdownContent source={text} />
      )}
      {actions && <div className="flex justify-end gap-1">{actions}</div>}
    </div>
  );
}
