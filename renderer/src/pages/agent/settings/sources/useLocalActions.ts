import { useMutation } from '@tanstack/react-query';
import { useTranslation } from 'react-i18next';
import { errorMessage } from '#page/api/errorMessage.ts';

const DONE = { install: 'installDone', login: 'loginStarted', verify: 'verified' } as const;
export type LocalAction = keyof typeof DONE;
export type LocalActions = ReturnType<typeof useLocalActions>;

/** What makes the tools of this machine ready: one action at a time. The host tells when it has changed an engine. */
export function useLocalActions() {
  const { t } = useTranslation('agent');
  const action = useMutation({
    mutationFn: ({ engineId, name }: { engineId: string; name: LocalAction }) =>
      window.qan.agent.engines[name](engineId),
  });
  const told = () => {
    if (action.isError) return { ok: false, text: errorMessage(action.error) || t('provider.actionFailed') };
    if (!action.data) return undefined;
    if (action.data.ok) return { ok: true, text: t(`provider.${DONE[action.variables.name]}`) };
    return { ok: false, text: action.data.error || t('provider.actionFailed') };
  };
  return {
    busy: action.isPending,
    run: (engineId: string, name: LocalAction) => action.mutate({ engineId, name }),
    /** How the last action on this engine ended. */
    messageOf: (engineId: string) => (action.variables?.engineId === engineId ? told() : undefined),
    forget: () => {
      if (!action.isPending) action.reset();
    },
  };
}
