// The whole contract between page and host. The page takes only types from here and calls `window.qan`.
import { account } from './account.ts';
import { agent } from './agent.ts';
import { api } from './api.ts';
import { app } from './app.ts';
import { auth } from './auth.ts';
import { bills } from './bills.ts';
import { browserView } from './browserView.ts';
import { diagnostics } from './diagnostics.ts';
import { localEngine } from './localEngine.ts';
import { notification } from './notification.ts';
import { reports } from './reports.ts';
import { shell } from './shell.ts';
import type { BridgeOf } from './table.ts';
import { updates } from './updates.ts';
import { win } from './win.ts';
import { workspace } from './workspace.ts';

export const table = {
  localEngine,
  auth,
  app,
  win,
  api,
  account,
  bills,
  shell,
  updates,
  diagnostics,
  notification,
  reports,
  browserView,
  workspace,
  agent,
};

export type Bridge = {
  /** The operating system's name: "darwin", "win32", "linux". */
  platform: string;
} & BridgeOf<typeof table>;

declare global {
  interface Window {
    qan: Bridge;
  }
}
