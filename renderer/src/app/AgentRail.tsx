import { lazy, type RefObject, Suspense, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { Boundary } from '#page/components/Boundary.tsx';
import { cn } from '#page/components/classNames.ts';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { writeSettings } from '#page/config/settingsStorage.ts';
import { useWorkspace } from './context/WorkspaceContext.tsx';
import { RailHandle } from './RailHandle.tsx';
import { fitRail, railLimits, storedRailWidth } from './railWidth.ts';

const BillsAgentPanel = lazy(async () => ({
  default: (await import('#page/pages/agent/panel/BillsAgentPanel.tsx')).BillsAgentPanel,
}));

interface AgentRailProps {
  visible: boolean;
  /** Floats over the page instead of taking a column of its own. */
  overlay: boolean;
  onClose: () => void;
}

/** Whoever opens the panel has something to ask. It comes with the panel, which is loaded when it is first opened. */
function FocusOnOpening({ rail, visible }: { rail: RefObject<HTMLElement | null>; visible: boolean }) {
  useEffect(() => {
    if (visible) rail.current?.querySelector('textarea')?.focus({ preventScroll: true });
  }, [rail, visible]);
  return null;
}

/** The agent beside the pages. Closed, it keeps the conversation and what was typed. */
export function AgentRail({ visible, overlay, onClose }: AgentRailProps) {
  const { activeWorkspace } = useWorkspace();
  const rail = useRef<HTMLElement>(null);
  const [preferred, setPreferred] = useState(storedRailWidth);
  const [available, setAvailable] = useState(1000);
  // Nothing of it is loaded before it is first opened.
  const [wanted, setWanted] = useState(visible);
  if (visible && !wanted) setWanted(true);

  useLayoutEffect(() => {
    const around = rail.current?.parentElement;
    if (!wanted || !around) return undefined;
    const measure = () => setAvailable(around.clientWidth);
    measure();
    const watcher = new ResizeObserver(measure);
    watcher.observe(around);
    return () => watcher.disconnect();
  }, [wanted]);

  if (!wanted) return null;
  const limits = railLimits(available, overlay);
  const width = fitRail(preferred, limits);
  const resize = (next: number) => {
    const agentPanelWidth = Math.round(fitRail(next, limits));
    setPreferred(agentPanelWidth);
    writeSettings({ agentPanelWidth });
  };
  return (
    <aside
      ref={rail}
      // Its name is the same in every language.
      aria-label="Tesvo"
      hidden={!visible}
      style={{ width }}
      className={cn(
        'app-no-drag relative flex shrink-0 flex-col border-l border-border bg-background',
        overlay && 'absolute inset-y-0 right-0 z-200 shadow-float',
      )}
    >
      <RailHandle {...limits} width={width} onResize={resize} />
      <Suspense fallback={<LoadingState />}>
        {/* A conversation belongs to its workspace. */}
        <Boundary resetKey={activeWorkspace?.id}>
          <BillsAgentPanel key={activeWorkspace?.id} onClose={onClose} />
        </Boundary>
        <FocusOnOpening rail={rail} visible={visible} />
      </Suspense>
    </aside>
  );
}
