/*
 * Lets the page ask for the local engine's state, restart it, and read the startup log of that
 * engine or of a shared workspace.
 */
import { localEngine as channels } from '#bridge/localEngine.ts';
import { handle } from '../handle.ts';
import { getStartupLog } from '../log/startupLog.ts';
import { getWorkspace } from '../workspace/workspaceStore.ts';
import { localEngine } from './localEngine.ts';

export function registerLocalEngineIpc(): void {
  handle(channels, {
    getStatus: () => localEngine.getStatus(),
    healthCheck: () => localEngine.healthCheck(),
    getStartupLogs(id = 'local') {
      // An id that is neither `local` nor a shared workspace's gets an empty text.
      return id === 'local' || getWorkspace(id)?.type === 'shared' ? getStartupLog(id) : '';
    },
    /** Its database may have ended while the engine runs on: both begin anew. */
    async retry() {
      await localEngine.stop();
      await localEngine.start();
    },
  });
}
