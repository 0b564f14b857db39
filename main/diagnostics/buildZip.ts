import { readdir } from 'node:fs/promises';
import { arch, platform, release, version } from 'node:os';
import { join } from 'node:path';
import { strToU8, zip, type AsyncZippable } from 'fflate';
import type { LocalEngineStatus } from '#bridge/localEngine.ts';
import type { SharedEngineStatus, Workspace } from '#bridge/workspace.ts';
import { desktop } from '../desktop.ts';
import { engineFolder } from '../engine/engineFolder.ts';
import { engineLogFile } from '../engine/programs/qanManager.ts';
import { tesvoLogDir } from '../log/mainLog.ts';
import { redact } from '../log/redact.ts';
import { tail } from './tail.ts';

const MB = 1024 * 1024;

/** What the archive tells of engines and workspaces. */
export interface DiagnosticsSources {
  localEngineStatus(): LocalEngineStatus;
  activeWorkspaceId(): string;
  workspaces(): Workspace[];
  sharedStatus(id: string): SharedEngineStatus;
}

function info(engineVersion: string, sources: DiagnosticsSources) {
  const shell = desktop();
  const { phase, message, qanPort, error } = sources.localEngineStatus();
  return {
    generatedAt: new Date().toISOString(),
    tesvo: shell.info.version,
    qanEngine: engineVersion || 'unknown',
    ...shell.info.runtimes,
    os: { platform: platform(), arch: arch(), release: release(), version: version() },
    locale: shell.info.locale,
    localEngine: { phase, message, port: qanPort, error },
    activeWorkspace: sources.activeWorkspaceId(),
    // Exactly these fields: routes and databases are nobody's business.
    workspaces: sources.workspaces().map(({ id, name, type, baseUrl, readOnly }) => ({
      id,
      name,
      type,
      baseUrl,
      readOnly,
      ...(type === 'shared' ? { engine: sources.sharedStatus(id) } : {}),
    })),
  };
}

/** The support archive: facts about this installation and the ends of all logs, with every secret masked. */
export async function buildZip(engineVersion: string, sources: DiagnosticsSources): Promise<Uint8Array> {
  const entries: AsyncZippable = {};
  const add = (name: string, text: string | null) => {
    if (text !== null) entries[name] = strToU8(redact(text));
  };
  add('info.json', JSON.stringify(info(engineVersion, sources), null, 2));
  for (const name of ['tesvo.log', 'tesvo.1.log', 'tesvo.2.log', 'tesvo.3.log']) {
    add(`logs/${name}`, await tail(join(tesvoLogDir(), name), 5 * MB));
  }
  add('logs/local-engine.log', await tail(engineLogFile(), 5 * MB));
  for (const name of await readdir(engineFolder()).catch(() => [])) {
    if (/^shared-[\w-]+\.log$/.test(name)) add(`logs/${name}`, await tail(engineFolder(name), 2 * MB));
  }
  return new Promise((resolve, reject) => {
    zip(entries, (error, archive) => (error ? reject(error) : resolve(archive)));
  });
}
