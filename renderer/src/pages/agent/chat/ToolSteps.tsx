/*
 * Turns the tool steps of an answer into native `details` elements, which the browser folds and
 * unfolds without any state here.
 */
import { Check, CircleAlert, CircleDashed } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { ToolStep } from '#bridge/agent.ts';
import { Spinner } from '#page/components/Spinner.tsx';

/**
 * Looked up by the `status` of a step, so a new status needs an entry here, or its line has no
 * mark.
 */
const marks = {
  running: <Spinner className="size-3.5" />,
  completed: <Check aria-hidden className="size-3.5" />,
  failed: <CircleAlert aria-hidden className="size-3.5 text-destructive" />,
  unknown: <CircleDashed aria-hidden className="size-3.5" />,
};

/** What the agent did for its answer: a line each, with what went in and came out folded away. */
export function ToolSteps({ steps }: { steps: readonly ToolStep[] }) {
  const { t } = useTranslation('agent');
  // An error takes the place of the output: with both given, the output isn't shown. Empty or
  // absent texts leave out their row, so a step still running with input "a" and no output has a
  // single one.
  return steps.map(({ id, name, status, input, output, error }) => (
    <details key={id} className="text-[13px] text-muted-foreground">
      <summary className="flex cursor-pointer items-center gap-2 font-mono">
        {marks[status]}
        {name}
      </summary>
      <dl className="mt-1 ml-5 flex flex-col gap-1">
        {[
          [t('chat.trace.input'), input],
          [t('chat.trace.output'), error ?? output],
        ].map(
          ([label, text]) =>
            text && (
              <div key={label}>
                <dt>{label}</dt>
                <dd className="max-h-60 overflow-auto rounded-control bg-secondary p-2 font-mono text-xs whitespace-pre-wrap">
                  {text}
                </dd>
              </div>
            ),
        )}
      </dl>
    </details>
  ));
}
