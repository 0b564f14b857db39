import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { diagnostics } from '#bridge/diagnostics.ts';
import { formatDate, pad } from '#common/period.ts';
import { desktop } from '../desktop.ts';
import { engineFolder } from '../engine/engineFolder.ts';
import { engineLogFile } from '../engine/programs/qanManager.ts';
import { failureText } from '#common/failureText.ts';
import { saveFor } from '../files.ts';
import { handle } from '../handle.ts';
import { tesvoLogDir } from '../log/mainLog.ts';
import { redact } from '../log/redact.ts';
import { buildZip, type DiagnosticsSources } from './buildZip.ts';
import { isRequestId, selectErrorLogs } from './selectErrorLogs.ts';
import { storageUsage } from './storageUsage.ts';
import { tail } from './tail.ts';

const ENGINE_ERROR_BYTES = 512 * 1024;

/** Local time as "20260131-235959". */
function stamp(now = new Date()): string {
  const time = [now.getHours(), now.getMinutes(), now.getSeconds()].map(pad).join('');
  return `${formatDate(now).replaceAll('-', '')}-${time}`;
}

/** `relaunch` starts the program anew. */
export function registerDiagnosticsIpc(sources: DiagnosticsSources, relaunch: () => void): void {
  const shell = desktop();
  let clearing = false;

  handle(diagnostics, {
    async engineErrors(requestId = '') {
      if (sources.activeWorkspaceId() !== 'local' || (requestId && !isRequestId(requestId))) return null;
      const text = await tail(engineLogFile(), ENGINE_ERROR_BYTES);
      return text === null ? null : redact(selectErrorLogs(text, requestId));
    },
    usage: () => storageUsage(),
    logPaths: () => ({ app: tesvoLogDir(), engine: engineLogFile() }),
    async openLogs(kind) {
      const folder = kind === 'engine' ? engineFolder() : tesvoLogDir();
      await mkdir(folder, { recursive: true, mode: 0o700 });
      const problem = await shell.openPath(folder);
      if (problem) throw new Error(problem);
    },
    async clearCache() {
      if (clearing) return;
      clearing = true;
      try {
        await this.clearCaches();
        if (shell.info.packaged) {
          console.warn('[diagnostics] caches cleared; relaunching');
          relaunch();
        } else {
          console.warn('[diagnostics] caches cleared; reloading (dev)');
          this.reload();
        }
      } finally {
        clearing = false;
      }
    },
    async export(engineVersion = '') {
      try {
        const path = await shell.saveDialog(this.window, {
          defaultPath: join(shell.path('downloads'), `tesvo-diagnostics-${stamp()}.zip`),
          filters: [{ name: 'Zip', extensions: ['zip'] }],
        });
        if (!path) return { ok: false, canceled: true };
        const archive = await buildZip(engineVersion.slice(0, 64), sources);
        await saveFor(path, draft => writeFile(draft, archive));
        return { ok: true, path };
      } catch (error) {
        return { ok: false, error: failureText(error) };
      }
    },
  });
}
