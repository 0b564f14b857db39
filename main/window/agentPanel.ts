import type { AgentPanelPlace } from '#bridge/win.ts';
import type { DesktopShell, Rect, ShellWindow } from '#shell/index.ts';

/** Pixels that the docked agent panel adds to the window. */
const PANEL_WIDTH = 410;

/** The window grown to the right, moved left only as far as the screen demands; undefined when it can't fit. */
export function widened(bounds: Rect, area: Rect): Rect | undefined {
  const width = bounds.width + PANEL_WIDTH;
  if (width > area.width) return undefined;
  return { ...bounds, width, x: Math.max(area.x, Math.min(bounds.x, area.x + area.width - width)) };
}

/** Makes room for the agent panel beside the page while any part of the page has it open. */
export class AgentPanel {
  #shell: DesktopShell;
  #owners = new Set<string>();
  #room: { before: Rect; after: Rect } | undefined;

  constructor(shell: DesktopShell) {
    this.#shell = shell;
  }

  open(window: ShellWindow, owner: string): AgentPanelPlace {
    this.#owners.add(owner);
    if (this.#room) return 'expanded';
    if (window.isMaximized() || window.isFullScreen()) return 'overlay';
    const before = window.getBounds();
    const after = widened(before, this.#shell.workArea(before));
    if (!after) return 'overlay';
    this.#room = { before, after };
    window.setBounds(after);
    return 'expanded';
  }

  close(window: ShellWindow, owner: string): AgentPanelPlace {
    this.#owners.delete(owner);
    if (this.#owners.size === 0) this.reset(window);
    return 'closed';
  }

  /** Nobody has the panel open any more. A window that the user has resized meanwhile keeps its size. */
  reset(window: ShellWindow): void {
    this.#owners.clear();
    const room = this.#room;
    this.#room = undefined;
    if (!room || window.isDestroyed()) return;
    const { width, height } = window.getBounds();
    if (width === room.after.width && height === room.after.height) window.setBounds(room.before);
  }
}
