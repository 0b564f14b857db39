import { useEffect } from 'react';
import type { AgentDefaults, EngineInfo } from '#bridge/agent.ts';
import { type AsyncData, useAsyncData } from '#page/api/useAsyncData.ts';

export interface EngineReads {
  /** All that the agent can run on, in the host's order. */
  engines: AsyncData<EngineInfo[]>;
  /** What a new conversation takes. */
  defaults: AsyncData<AgentDefaults>;
}

/** What the host tells of its engines, read anew after every change. */
export function useEngineReads(): EngineReads {
  const engines = useAsyncData(() => window.qan.agent.engines.list(), [], { name: ['agentEngines'], staleTime: 0 });
  const defaults = useAsyncData(() => window.qan.agent.engines.getDefaults(), [], {
    name: ['agentDefaults'],
    staleTime: 0,
  });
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
  return { engines, defaults };
}
