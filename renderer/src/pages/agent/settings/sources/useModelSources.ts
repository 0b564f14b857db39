import { useMutation } from '@tanstack/react-query';
import { useEffect, useState } from 'react';
import type { EngineInfo } from '#bridge/agent.ts';
import { errorMessage } from '#page/api/errorMessage.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { changeDefaults } from '../../engines/changeDefaults.ts';
import { useEngineReads } from '../../engines/useEngineReads.ts';
import { defaultModelOf, pickedModel } from './modelChoice.ts';

const LOCAL_ENGINES = ['claude', 'codex', 'codebuddy'];
/** A command-line tool of this machine. */
export const isLocalEngine = ({ id }: EngineInfo): boolean => LOCAL_ENGINES.includes(id);

export type ModelSources = ReturnType<typeof useModelSources>;

/** All that the agent can run on, and which of it new conversations take. */
export function useModelSources() {
  const { engines, defaults } = useEngineReads();
  const providers = useAsyncData(() => window.qan.agent.providers.list(), [], {
    name: ['agentProviders'],
    staleTime: 0,
  });
  const { refresh: rereadProviders } = providers;
  useEffect(() => window.qan.agent.onEnginesChanged(() => void rereadProviders()), [rereadProviders]);
  const [picks, setPicks] = useState<Readonly<Record<string, string>>>({});
  const saving = useMutation({
    mutationFn: async (choice: { engine: string; model: string }) => {
      await changeDefaults(choice);
      await defaults.refresh();
    },
  });

  const refresh = async () => {
    await Promise.all([engines.refresh(), defaults.refresh(), rereadProviders()]);
  };
  const picked = (engine: EngineInfo) => pickedModel(engine, defaults.data, picks[engine.id]);
  const failedId = saving.isError ? saving.variables.engine : null;
  return {
    engines,
    providers,
    refresh,
    refreshing: engines.refreshing || providers.refreshing,
    picked,
    /** What new conversations take of this engine, if anything. */
    usedModel: (engine: EngineInfo) => defaultModelOf(engine, defaults.data),
    /** Shows a model in its engine's row; nothing is saved. */
    pick(engineId: string, model: string) {
      setPicks(now => ({ ...now, [engineId]: model }));
      saving.reset();
    },
    use(engine: EngineInfo) {
      if (!saving.isPending) saving.mutate({ engine: engine.id, model: picked(engine) });
    },
    /** Uses a source that was just added, if no other one is in use. */
    useUnlessReady(engineId: string) {
      const inUse = engines.data?.find(({ id }) => id === defaults.data?.engine);
      if (engines.data && defaults.data && !inUse?.available) saving.mutate({ engine: engineId, model: '' });
    },
    savingId: saving.isPending ? saving.variables.engine : null,
    failureOf: (engineId: string) => (failedId === engineId ? errorMessage(saving.error) : undefined),
  };
}
