/*
 * Gathers the reasoning, tools and sources of an answer in one foldable section. The turn's fields
 * are first reduced to a few flags, and these choose the mark, title, note and status as well as
 * the children. The section is live until answer text arrives, which is earlier than the end of
 * the run.
 */
import { Check, RefreshCw, TriangleAlert } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { Turn } from '../../chat/turns.ts';
import { TraceLine } from '../../chat/primitives/Trace.tsx';
import { fmtElapsed } from '../meterTexts.ts';
import { splitAssistantError } from '../splitAssistantError.ts';
import { AgentProcess } from './AgentProcess.tsx';
import { AgentReasoning } from './AgentReasoning.tsx';
import { AgentSources } from './AgentSources.tsx';
import { TraceSection } from './TraceSection.tsx';

interface AgentActivityProps {
  turn: Turn;
  running: boolean;
  onBrowse?: ((url: string) => void) | undefined;
}

/** What the agent did for an answer: open while it works, folded once the answer comes. */
export function AgentActivity({ turn, running, onBrowse }: AgentActivityProps) {
  const { t } = useTranslation('agent');
  const { thinking = '', thinkingActive = false, tools, toolSteps, sources = [], error = false, elapsedMs } = turn;
  const hasThinking = thinking.trim() !== '';
  // Blank text doesn't count as an answer, nor does text that is all error. At the first real
  // character this turns false, and the section folds unless the user has set it by hand.
  const isProcessing = running && !splitAssistantError(turn).answer.trim();
  const isEmpty = !hasThinking && !tools.length && !sources.length;
  // A finished answer without any trace gets no section. A running one keeps it, to have a place
  // for the waiting line.
  if (!running && isEmpty) return null;

  const isToolActive = isProcessing && Boolean(toolSteps?.some(({ status }) => status === 'running'));
  // A running tool goes before thinking: with both at once the title is that of 'querying'.
  const doing = isToolActive ? 'querying' : thinkingActive ? 'thinking' : 'processing';
  const title = isProcessing ? doing : error ? 'processError' : 'process';
  // The time is shown once processing is over and is rounded to whole seconds first: 12400 ms
  // reaches fmtElapsed as 12.
  return (
    <TraceSection
      label={t('chat.trace.process')}
      mark={isProcessing ? { Icon: RefreshCw, turns: true } : { Icon: error ? TriangleAlert : Check }}
      title={t(`chat.trace.${title}`)}
      note={isProcessing || elapsedMs === undefined ? undefined : fmtElapsed(Math.round(elapsedMs / 1000))}
      status={isProcessing ? 'running' : error ? 'error' : undefined}
      live={isProcessing}
      keepMounted
    >
      {hasThinking && <AgentReasoning text={thinking} active={thinkingActive && isProcessing} />}
      {tools.length > 0 && <AgentProcess tools={tools} toolSteps={toolSteps} live={isToolActive} />}
      {sources.length > 0 && <AgentSources sources={sources} onBrowse={onBrowse} />}
      {isProcessing && isEmpty && <TraceLine>{t('chat.trace.waiting')}</TraceLine>}
    </TraceSection>
  );
}
