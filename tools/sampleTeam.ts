// A team to try: a remote engine on this machine whose people share with each other, and the workspaces that lead there.
import { readFileSync } from 'node:fs';
import { constants, setPriority } from 'node:os';
import { join } from 'node:path';
import type { Workspace } from '#bridge/workspace.ts';
import { setDesktop } from '#main/desktop.ts';
import { resolveEngineBinaries } from '#main/engine/programs/engineBinaries.ts';
import { getFreePort } from '#main/engine/programs/ports.ts';
import { getPostgresCredentials } from '#main/engine/programs/postgresCredentials.ts';
import { PostgresManager } from '#main/engine/programs/postgresManager.ts';
import { QanManager } from '#main/engine/programs/qanManager.ts';
import { writeFileSafely } from '#main/files.ts';
import { FakeShell } from '#main/testing/fakeShell.ts';
import type { ControlClient } from '#shell/chromium/controlClient.ts';
import { root } from './page.ts';

/** Of the sample company's people; README.md names them. */
const PASSWORD = 'larkfield';

/** The workspaces that were offered, and where their engine was. */
interface Offer {
  workspaceIds: string[];
  port: number;
}

export interface SampleTeam {
  /** It runs, or never will: the user has removed it, or it failed. */
  settled: Promise<void>;
  stop(): Promise<void>;
}

/** Starts the team behind a window that has painted, unless the user has removed it. */
export function startSampleTeam(control: ControlClient, folder: string): SampleTeam {
  const stopping = new AbortController();
  const running: { stop(): Promise<void> }[] = [];
  const settled = start(control, { folder, running, signal: stopping.signal }).catch((error: unknown) => {
    if (!stopping.signal.aborted) console.warn('The sample team could not be started:', error);
  });
  return {
    settled,
    async stop() {
      stopping.abort();
      await settled;
      // The engine before its database.
      for (const program of running.toReversed()) await program.stop();
    },
  };
}

async function start(
  control: ControlClient,
  { folder, running, signal }: { folder: string; running: { stop(): Promise<void> }[]; signal: AbortSignal },
): Promise<void> {
  const file = join(folder, 'offer.json');
  const offer = readOffer(file);
  const known = await control.evaluate<Workspace[]>('window.qan.workspace.list()');
  const left = known.filter(({ id }) => offer?.workspaceIds.includes(id));
  // Whoever removed it has seen it.
  if (offer && left.length === 0) return;

  // The programs are found and started like the local engine's, behind whatever the user does.
  setDesktop(new FakeShell({ userData: folder, secretsAvailable: false }));
  setPriority(constants.priority.PRIORITY_BELOW_NORMAL);
  const postgres = new PostgresManager((await resolveEngineBinaries()).postgres);
  running.push(postgres);
  await postgres.start(await getFreePort(), signal);
  const wanted = offer?.port ?? 17_080;
  const port = await getFreePort(wanted, wanted);
  const engine = new QanManager(join(root, 'demo-engine', 'start.ts'));
  running.push(engine);
  const { user, password } = getPostgresCredentials();
  const meantForTheOther = Object.keys(process.env).filter(name => name.startsWith('TESVO_DEMO_'));
  await engine.start({
    port,
    pgAddr: `127.0.0.1:${postgres.getPort()}`,
    pgUser: user,
    pgPass: password,
    env: { ...Object.fromEntries(meantForTheOther.map(name => [name, ''])), TESVO_DEMO_TEAM: PASSWORD },
    signal,
  });

  const url = `http://127.0.0.1:${port}`;
  const address = { baseUrl: url, consoleUrl: url };
  const call = <Answer>(method: 'add' | 'update', ...args: unknown[]) =>
    control.evaluate<Answer>(`window.qan.workspace.${method}(...${JSON.stringify(args)})`);
  if (!offer) {
    const added = [
      await call<Workspace>('add', { name: 'Sample team', readOnly: false, ...address }),
      await call<Workspace>('add', { name: 'Sample team, read-only', readOnly: true, ...address }),
    ];
    writeFileSafely(file, JSON.stringify({ workspaceIds: added.map(({ id }) => id), port } satisfies Offer));
  } else if (port !== wanted) {
    for (const { id } of left) await call('update', id, address);
    writeFileSafely(file, JSON.stringify({ ...offer, port } satisfies Offer));
  }
}

function readOffer(file: string): Offer | undefined {
  try {
    return JSON.parse(readFileSync(file, 'utf8')) as Offer;
  } catch {
    return undefined;
  }
}
