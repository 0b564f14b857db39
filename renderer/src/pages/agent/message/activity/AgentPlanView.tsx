/*
 * Shows the plan as a section with one line per step and a count of the finished ones in its head.
 * The section is open while the answer is written and folds afterwards, unless the user chose
 * otherwise.
 */
import { Check, Circle, ListTodo, LoaderCircle, RefreshCw } from 'lucide-react';
import { memo } from 'react';
import { useTranslation } from 'react-i18next';
import type { AgentPlan } from '#bridge/agent.ts';
import { TraceHead, type TraceMark, TraceSection } from './TraceSection.tsx';

/**
 * The Record type demands a mark for each known status. Turning is left out here, because it
 * depends on the run and not on the step alone.
 */
const marks: Record<AgentPlan['steps'][number]['status'], TraceMark> = {
  completed: { Icon: Check },
  running: { Icon: LoaderCircle },
  pending: { Icon: Circle },
};

interface AgentPlanViewProps {
  plan: AgentPlan;
  /** The answer is still being written. */
  running: boolean;
}

/** How the agent goes about a longer task. */
export const AgentPlanView = memo(function AgentPlanView({ plan: { title, steps }, running }: AgentPlanViewProps) {
  const { t } = useTranslation('agent');
  // Steps that are completed, running and pending give 1 of 3.
  const done = steps.filter(({ status }) => status === 'completed').length;
  // A status outside the table takes the pending mark instead of failing on a missing icon.
  return (
    <TraceSection
      mark={running ? { Icon: RefreshCw, turns: true } : { Icon: ListTodo }}
      title={title}
      note={t('chat.planProgress', { done, total: steps.length })}
      status={running ? 'running' : undefined}
      live={running}
      keepMounted
    >
      {steps.map((step, index) => (
        <TraceHead
          key={index}
          // A model may end without its last update of the plan.
          mark={{ ...(marks[step.status] ?? marks.pending), turns: running && step.status === 'running' }}
          title={step.title}
          status={step.status === 'pending' ? 'pending' : undefined}
        />
      ))}
    </TraceSection>
  );
});
