import { z } from 'zod';
import { push, request, returns } from './table.ts';

const engineToken = z.object({ accessToken: z.string(), refreshToken: z.string() });
/** One engine session. */
export type EngineToken = z.infer<typeof engineToken>;

/** How far the automatic sign-in to the local engine has come. */
export interface BootstrapState {
  status: 'idle' | 'waiting_engine' | 'running' | 'success' | 'error';
  /** Only with status "error". */
  errorMessage?: string;
}

/** The user, or a change of the workspace, ended the session; or the engine takes it no more. */
export type SessionEnd = 'signed-out' | 'refused';

export const auth = {
  getToken: request('auth:get-token', [], returns<EngineToken | null>()),
  saveToken: request('auth:save-token', [engineToken], returns()),
  clearToken: request('auth:clear-token', [], returns()),
  onTokenCleared: push<SessionEnd>('auth:token-cleared'),
  getBootstrapState: request('auth:get-bootstrap-state', [], returns<BootstrapState>()),
  waitBootstrap: request('auth:wait-bootstrap', [], returns<BootstrapState>()),
  onBootstrapChanged: push<BootstrapState>('auth:bootstrap-changed'),
};
