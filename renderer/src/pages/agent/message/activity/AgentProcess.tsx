/*
 * Lists the tools an answer used under one head that sums up their state. AgentProcess settles on
 * a list of steps, derives a single state from them, and lets Step draw each as a plain line or as
 * a section with its input, output and error. `live` overrules the stored statuses in both places,
 * so nothing goes on spinning after the work has stopped.
 */
import { Check, Circle, LoaderCircle, TriangleAlert } from 'lucide-react';
import { memo } from 'react';
import { useTranslation } from 'react-i18next';
import type { ToolStep } from '#bridge/agent.ts';
import { CodeBlock, CodeBlockContent } from '../../chat/primitives/CodeBlock.tsx';
import { TraceHead, type TraceMark, TraceSection } from './TraceSection.tsx';

/**
 * Serves single steps and the head alike. `satisfies` checks that each status has a mark and still
 * keeps the exact keys for the lookups below.
 */
const marks = {
  running: { Icon: LoaderCircle, turns: true },
  completed: { Icon: Check },
  failed: { Icon: TriangleAlert },
  unknown: { Icon: Circle },
} satisfies Record<ToolStep['status'], TraceMark>;

function Step({ step: { name, status, input, output, error }, live }: { step: ToolStep; live: boolean }) {
  const { t } = useTranslation('agent');
  // A step without a result when the run is over didn't run to its end.
  const shown = status === 'running' && !live ? 'unknown' : status;
  const head = {
    mark: marks[shown],
    title: <span className="font-mono">{name}</span>,
    status: shown === 'failed' ? ('error' as const) : shown === 'running' ? ('running' as const) : undefined,
  };
  // With nothing to unfold, a plain line takes the place of a section. It has to colour a failure
  // itself, which TraceSection otherwise does on its trigger.
  if (!input && !output && !error) {
    return <TraceHead {...head} className={shown === 'failed' ? 'text-destructive' : undefined} />;
  }
  const texts = [
    { label: t('chat.trace.input'), text: input },
    { label: t('chat.trace.output'), text: output },
  ];
  // No `live` is passed, so a step starts folded, even while it runs. Empty input or output is
  // left out together with its label.
  return (
    <TraceSection {...head}>
      <div className="flex flex-col gap-1.5 py-1.5 text-caption">
        {texts.map(
          ({ label, text }) =>
            text && (
              <div key={label} className="flex flex-col gap-1">
                {label}
                <CodeBlock>
                  <CodeBlockContent wrap>{text}</CodeBlockContent>
                </CodeBlock>
              </div>
            ),
        )}
        {error && <p className="wrap-anywhere whitespace-pre-wrap text-destructive">{error}</p>}
      </div>
    </TraceSection>
  );
}

interface AgentProcessProps {
  tools: readonly string[];
  /** Missing in answers that were stored before steps were. */
  toolSteps?: readonly ToolStep[] | undefined;
  /** A tool works at this moment. */
  live: boolean;
}

/** The tools that the agent used, with what went in and came out. */
export const AgentProcess = memo(function AgentProcess({ tools, toolSteps = [], live }: AgentProcessProps) {
  const { t } = useTranslation('agent');
  // An empty list of steps is treated like a missing one: only the names are known, so each
  // becomes an 'unknown' step. The index in the id keeps the keys apart when a tool was used
  // twice, as in legacy-0 and legacy-1.
  const steps: readonly ToolStep[] = toolSteps.length
    ? toolSteps
    : tools.map((name, index) => ({ id: `legacy-${index}`, name, status: 'unknown' }));
  const hasFailed = steps.some(({ status }) => status === 'failed');
  // `every` holds for an empty list, hence the check of the length.
  const isComplete = steps.length > 0 && steps.every(({ status }) => status === 'completed');
  // The order decides. One completed and one failed step read as running while live and as failed
  // afterwards. A completed step beside one still marked as running, with `live` false, gives
  // 'unknown', since neither failure nor completion is certain.
  const state = live ? 'running' : hasFailed ? 'failed' : isComplete ? 'completed' : 'unknown';
  const titles = {
    running: t('chat.trace.querying'),
    failed: t('chat.trace.failed'),
    completed: t('chat.trace.completed', { count: steps.length }),
    unknown: t('chat.trace.performed', { count: steps.length }),
  };
  return (
    <TraceSection
      mark={marks[state]}
      title={titles[state]}
      status={state === 'running' ? 'running' : state === 'failed' ? 'error' : undefined}
      live={live}
      keepMounted
    >
      {steps.map(step => (
        <Step key={step.id} step={step} live={live} />
      ))}
    </TraceSection>
  );
});
