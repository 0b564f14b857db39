import type { AgentDefaults, EngineInfo } from '#bridge/agent.ts';
import { useEngineReads } from './useEngineReads.ts';

const NO_ENGINES: EngineInfo[] = [];
/** Until the host has answered. */
const FIRST_DEFAULTS: AgentDefaults = { engine: 'claude', model: '', webSearch: true };

export interface Engines {
  engines: EngineInfo[];
  /** What a new conversation takes. */
  defaults: AgentDefaults;
  /** None can answer; false while they aren't known. */
  noEngine: boolean;
}

/** What can answer, and what does by default, in step with the settings. */
export function useEngines(): Engines {
  const { engines, defaults } = useEngineReads();
  const known = engines.data ?? NO_ENGINES;
  return {
    engines: known,
    defaults: defaults.data ?? FIRST_DEFAULTS,
    noEngine: known.length > 0 && !known.some(({ available }) => available),
  };
}
