import { useCallback, useEffect, useState } from 'react';
import { agentScope } from './context/agent/agentScope.ts';
import { usePanes } from './context/PanesContext.tsx';
import { useWorkspace } from './context/WorkspaceContext.tsx';

const OWNER = 'global-agent';

const isAgentPage = (path: string) => /^\/agent([/?#]|$)/.test(path);

/** The panel beside the pages. The host makes the window wider for it where the screen has the room. */
export function useAgentPanel() {
  const { activeWorkspace } = useWorkspace();
  const { focusedActivePath } = usePanes();
  const [open, setOpen] = useState(false);
  const [expanded, setExpanded] = useState(false);
  const available = activeWorkspace !== undefined && !isAgentPage(focusedActivePath);
  const visible = open && available;

  useEffect(() => {
    if (!visible) return undefined;
    let current = true;
    window.qan.win.setBillsAgentPanel(OWNER, true).then(
      place => current && setExpanded(place === 'expanded'),
      () => current && setExpanded(false),
    );
    return () => {
      current = false;
      // It floats until the host has made room for it again.
      setExpanded(false);
      // The window keeps its width where the host can't be told.
      window.qan.win.setBillsAgentPanel(OWNER, false).catch(() => undefined);
    };
  }, [visible]);

  // A view asks for an analysis. A panel that has its own column keeps it.
  useEffect(() => agentScope.subscribePanelOpen(() => setOpen(true)), []);

  const toggle = useCallback(() => setOpen(now => !now), []);
  const close = useCallback(() => setOpen(false), []);
  return { available, visible, overlay: !expanded, toggle, close };
}
