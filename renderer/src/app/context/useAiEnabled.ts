import { useCallback, useEffect, useState } from 'react';

export interface AiSwitch {
  /** False until known. */
  enabled: boolean;
  /** The host has answered once, whether it could tell or not. */
  ready: boolean;
  /** Why the latest reading failed. */
  error: unknown;
  update: (enabled: boolean) => Promise<void>;
  refresh: () => Promise<void>;
}

/** The one switch of all AI features, which the host keeps. */
export function useAiEnabled(): AiSwitch {
  const [state, setState] = useState<Pick<AiSwitch, 'enabled' | 'ready' | 'error'>>({
    enabled: false,
    ready: false,
    error: null,
  });

  useEffect(() => {
    let latest = 0;
    const reload = () => {
      latest += 1;
      const turn = latest;
      window.qan.agent.engines.getEnabled().then(
        enabled => turn === latest && setState({ enabled, ready: true, error: null }),
        (error: unknown) => turn === latest && setState(now => ({ ...now, ready: true, error })),
      );
    };
    const stop = window.qan.agent.onEnginesChanged(reload);
    reload();
    return () => {
      latest = -1;
      stop();
    };
  }, []);

  const update = useCallback(async (enabled: boolean) => {
    await window.qan.agent.engines.setEnabled(enabled);
    setState(now => ({ ...now, enabled, error: null }));
  }, []);
  const refresh = useCallback(async () => {
    const enabled = await window.qan.agent.engines.getEnabled();
    setState({ enabled, ready: true, error: null });
  }, []);
  return { ...state, update, refresh };
}
