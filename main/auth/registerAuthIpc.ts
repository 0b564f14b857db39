import { auth } from '#bridge/auth.ts';
import { handle } from '../handle.ts';
import { clearTokenAndNotify } from './endSession.ts';
import { getBootstrapState, waitForBootstrap } from './localSignIn.ts';
import { getToken, saveToken } from './tokenStore.ts';

export function registerAuthIpc(): void {
  handle(auth, {
    getToken: () => getToken() ?? null,
    saveToken: token => saveToken(token),
    clearToken: () => clearTokenAndNotify(),
    getBootstrapState: () => getBootstrapState(),
    waitBootstrap: () => waitForBootstrap(),
  });
}
