import { localEngine as channels } from '#bridge/localEngine.ts';
import { resetBootstrapForRetry } from '../auth/localSignIn.ts';
import { handle } from '../handle.ts';
import { getStartupLog } from '../log/startupLog.ts';
import { getWorkspace } from '../workspace/workspaceStore.ts';
import { localEngine } from './localEngine.ts';

export function registerLocalEngineIpc(): void {
  handle(channels, {
    getStatus: () => localEngine.getStatus(),
    healthCheck: () => localEngine.healthCheck(),
    getStartupLogs(id = 'local') {
      return id === 'local' || getWorkspace(id)?.type === 'shared' ? getStartupLog(id) : '';
    },
    async retry() {
      const { phase, qanPort } = localEngine.getStatus();
      if (phase === 'error') await localEngine.start();
      else if (qanPort) resetBootstrapForRetry(qanPort);
    },
  });
}
