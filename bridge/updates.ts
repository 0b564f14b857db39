import { z } from 'zod';
import { push, request, returns } from './table.ts';

export interface UpdateState {
  phase: 'idle' | 'checking' | 'available' | 'downloading' | 'ready' | 'error';
  /** The running version. */
  current: string;
  /** Automatic checks are on. */
  enabled: boolean;
  /** The version that the last verified manifest named. */
  latest?: string;
  /** Time of the last conclusive check, in milliseconds since the epoch. */
  checkedAt?: number;
  /** What failed last. */
  error?: 'check' | 'download' | 'install';
  /** Downloaded share, 0 to 1. */
  progress?: number;
}

export const updates = {
  state: request('update:state', [], returns<UpdateState>()),
  check: request('update:check', [], returns<UpdateState>()),
  download: request('update:download', [], returns<UpdateState>()),
  cancel: request('update:cancel', [], returns<UpdateState>()),
  install: request('update:install', [], returns<UpdateState>()),
  skip: request('update:skip', [], returns<UpdateState>()),
  setEnabled: request('update:enabled', [z.boolean({ error: 'Invalid update preference' })], returns<UpdateState>()),
  /** Reaches every window. */
  onChanged: push<UpdateState>('update:changed'),
};
