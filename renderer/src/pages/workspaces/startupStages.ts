import type { LocalEngineStatus } from '#bridge/localEngine.ts';
import type { SharedEngineStatus, Workspace } from '#bridge/workspace.ts';

export type StartupStage = 'database' | 'remote' | 'engine' | 'service' | 'session';

export interface StartupInputs {
  workspace?: Workspace | undefined;
  /** The engine of a shared workspace. */
  shared?: SharedEngineStatus | null;
  /** The engine of this machine. */
  local?: LocalEngineStatus | null;
  /** The automatic account is being signed in. */
  signingIn?: boolean;
  /** What failed outside the engine. */
  error?: string | undefined;
}

export interface StartupProgress {
  /** In their order. */
  stages: StartupStage[];
  current: StartupStage;
  failure: string | undefined;
  /** Another instance of the engine is preparing the database. */
  waitsForLock: boolean;
}

/** How far a workspace has come on its way to a session. */
export function startupProgress({ workspace, shared, local, signingIn, error }: StartupInputs): StartupProgress {
  // The engine of this machine has no say in what happens to a remote one.
  if (workspace?.type === 'remote') {
    return { stages: ['remote', 'session'], current: 'remote', failure: error || undefined, waitsForLock: false };
  }
  const engine = workspace?.type === 'shared' ? shared : local;
  const isReady = engine?.phase === 'signing-in' || engine?.phase === 'ready' || engine?.phase === 'running';
  return {
    stages: ['database', 'engine', 'service', 'session'],
    current: isReady || signingIn ? 'session' : stageOf(engine?.stage),
    failure: error || engine?.error || undefined,
    waitsForLock: engine?.stage === 'waiting-lock',
  };
}

function stageOf(stage: LocalEngineStatus['stage'] | SharedEngineStatus['stage']): StartupStage {
  if (stage === 'api-ready') return 'service';
  return stage === 'initializing' || stage === 'waiting-lock' ? 'engine' : 'database';
}

/** Whole seconds as minutes and seconds: 1:05. */
export function formatElapsed(seconds: number): string {
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
}
