import { useEffect } from 'react';
import type { AgentDefaults, EngineInfo } from '#bridge/agent.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';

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
  const engines = useAsyncData(() => window.qan.agent.engines.list(), [], { queryKey: ['agentEngines'] });
  const defaults = useAsyncData(() => window.qan.agent.engines.getDefaults(), [], { queryKey: ['agentDefaults'] });
  const { refresh: readEngines } = engines;
  const { refresh: readDefaults } = defaults;
  useEffect(
    () =>
      window.qan.agent.onEnginesChanged(() => {
        void readEngines();
        void readDefaults();
      }),
    [readEngines, readDefaults],
  );
  const known = engines.data ?? NO_ENGINES;
  return {
    engines: known,
    defaults: defaults.data ?? FIRST_DEFAULTS,
    noEngine: known.length > 0 && !known.some(({ available }) => available),
  };
}
