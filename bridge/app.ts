import { z } from 'zod';
import { message, push, request, returns } from './table.ts';

const closeBehavior = z.enum(['ask', 'background', 'quit'], { error: 'Invalid close behavior' });
/** What closing the window does. */
export type CloseBehavior = z.infer<typeof closeBehavior>;

const trayLabels = z.object({
  open: z.string(),
  settings: z.string(),
  quit: z.string(),
  running: z.string(),
  starting: z.string(),
  stopped: z.string(),
  error: z.string(),
});
export type TrayLabels = z.infer<typeof trayLabels>;

export interface ClosePrompt {
  /** Agent runs are active. */
  agentBusy: boolean;
  /** "choose": the window is being closed; "quit": a quit waits for approval. */
  kind: 'choose' | 'quit';
}

export const app = {
  onBeforeClose: push<ClosePrompt>('app:before-close'),
  /** `remember` keeps the action as the close behaviour. */
  confirmClose: message('app:close-decision', [z.enum(['background', 'quit', 'cancel']), z.boolean().optional()]),
  /** The user wants the page anew, which is storing something. */
  onReload: push('app:reload'),
  /** Whether the page has to be asked before it is loaded anew or the program quits, since it is storing something. */
  setUnstored: message('app:unstored', [z.boolean()]),
  getCloseBehavior: request('app:get-close-behavior', [], returns<CloseBehavior>()),
  setCloseBehavior: request('app:set-close-behavior', [closeBehavior], returns()),
  setTrayLabels: message('app:tray-labels', [trayLabels]),
  onCloseBehaviorChanged: push<CloseBehavior>('app:close-behavior-changed'),
  onOpenSettings: push('app:open-settings'),
};
