import { Check, LoaderCircle } from 'lucide-react';
import { memo } from 'react';
import { useTranslation } from 'react-i18next';
import { MarkdownContent } from '../markdown/MarkdownContent.tsx';
import { TraceSection } from './TraceSection.tsx';

interface AgentReasoningProps {
  text: string;
  /** It goes on at this moment. */
  active: boolean;
}

/** What the agent told of its reasoning. */
export const AgentReasoning = memo(function AgentReasoning({ text, active }: AgentReasoningProps) {
  const { t } = useTranslation('agent');
  return (
    <TraceSection
      mark={active ? { Icon: LoaderCircle, turns: true } : { Icon: Check }}
      title={t(active ? 'chat.trace.thinking' : 'chat.trace.reasoning')}
      status={active ? 'running' : undefined}
      live={active}
    >
      {/* Two headings written back to back are two paragraphs. */}
      <MarkdownContent growing={active} className="py-1 text-caption" source={text.replaceAll('****', '**\n\n**')} />
    </TraceSection>
  );
});
