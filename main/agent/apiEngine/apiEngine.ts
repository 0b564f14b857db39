import type { ApiConfig, EngineRun } from '../engineRun.ts';
import type { ApiEngineParts } from './runApiAgent.ts';

export interface ApiEngine {
  runApiAgent: EngineRun;
  completeOnceApi: (prompt: string, system: string, config: ApiConfig, signal: AbortSignal) => Promise<string>;
}

/** The engine for providers' APIs. The vendors' clients are large: they are loaded with the first question. */
export function apiEngine(parts: ApiEngineParts): ApiEngine {
  const load = () => import('./runApiAgent.ts');
  return {
    runApiAgent: async (...turn) => (await load()).runApiAgent(parts, ...turn),
    completeOnceApi: async (...completion) => (await load()).completeOnceApi(...completion),
  };
}
