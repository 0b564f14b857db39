import { X } from 'lucide-react';
import { lazy, Suspense, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { cn } from '#page/components/classNames.ts';
import { IconButton } from '#page/components/IconButton.tsx';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { usePanes } from './context/PanesContext.tsx';
import { AGENT_NAME } from './titlebar/AgentButton.tsx';

const AgentPanel = lazy(async () => ({ default: (await import('#page/pages/agent/AgentPanel.tsx')).AgentPanel }));

interface AgentRailProps {
  visible: boolean;
  /** Floats over the page instead of taking a column of its own. */
  overlay: boolean;
  onClose: () => void;
}

export function AgentRail({ visible, overlay, onClose }: AgentRailProps) {
  const { t } = useTranslation('common');
  const { groups, focusedGroupId, focusedActivePath } = usePanes();
  // Outlives the panel, which goes when it is closed.
  const [sessionId, setSessionId] = useState<string | null>(null);
  if (!visible) return null;
  const tabId = groups.find(({ id }) => id === focusedGroupId)?.activeId ?? '';
  return (
    <aside
      aria-label={AGENT_NAME}
      className={cn(
        'app-no-drag flex w-[390px] shrink-0 flex-col border-l border-border bg-background',
        overlay && 'absolute inset-y-0 right-0 z-200 max-w-full shadow-float',
      )}
    >
      <header className="flex h-10 shrink-0 items-center justify-between border-b border-border pr-2 pl-4 font-semibold">
        {AGENT_NAME}
        <IconButton label={t('action.close')} onClick={onClose}>
          <X aria-hidden />
        </IconButton>
      </header>
      <Suspense fallback={<LoadingState />}>
        <AgentPanel contextKey={`${tabId}:${focusedActivePath}`} sessionId={sessionId} onSession={setSessionId} />
      </Suspense>
    </aside>
  );
}
