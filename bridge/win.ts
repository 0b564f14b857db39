import { z } from 'zod';
import { message, push, request, returns } from './table.ts';

/** "expanded": the window grew for the panel; "overlay": there was no room, the panel lies over the page. */
export type AgentPanelPlace = 'overlay' | 'expanded' | 'closed';

export const win = {
  minimize: message('window:minimize', []),
  toggleMaximize: message('window:toggle-maximize', []),
  close: message('window:close', []),
  isMaximized: request('window:is-maximized', [], returns<boolean>()),
  /** Opens or closes the agent panel for one owner; the window stays wide until the last owner closes it. */
  setBillsAgentPanel: request(
    'window:bills-agent-panel',
    [z.string().catch(''), z.boolean()],
    returns<AgentPanelPlace>(),
  ),
  onMaximizedChanged: push<boolean>('window:maximized-changed'),
};
