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

export const auth = {
  getToken: request('auth:get-token', [], returns<EngineToken | null>()),
  saveToken: request('auth:save-token', [engineToken], returns()),
  clearToken: request('auth:clear-token', [], returns()),
  onTokenCleared: push('auth:token-cleared'),
  getBootstrapState: request('auth:get-bootstrap-state', [], returns<BootstrapState>()),
  waitBootstrap: request('auth:wait-bootstrap', [], returns<BootstrapState>()),
  onBootstrapChanged: push<BootstrapState>('auth:bootstrap-changed'),
};
