import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ModelOption } from '#bridge/agent.ts';
import { errorMessage } from '#page/api/errorMessage.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { useIsShown } from '#page/components/useIsShown.ts';
import { useSave } from '#page/components/useSave.ts';

/** The models that the user has added to Claude Code's own. `usedModel`: what new conversations take of it. */
export function useClaudeCustomModels(usedModel: string | undefined, onSaved: () => void) {
  const { t } = useTranslation('agent');
  const stored = useAsyncData(() => window.qan.agent.engines.getClaudeCustomModels(), [], { gcTime: 0 });
  const [edited, setEdited] = useState<ModelOption[] | null>(null);
  const [failure, setFailure] = useState<string | null>(null);
  const { save: write, saving } = useSave(window.qan.agent.engines.setClaudeCustomModels, {
    failed: error => {
      setFailure(errorMessage(error) || t('provider.actionFailed'));
      return null;
    },
  });
  const isShown = useIsShown();
  const rows = edited ?? stored.data ?? [];

  const save = async () => {
    const models = rows.map(({ id, label }) => ({ id: id.trim(), label: label.trim() })).filter(({ id }) => id);
    const isUsed = ({ id }: ModelOption) => id === usedModel;
    if (usedModel && stored.data?.some(isUsed) && !models.some(isUsed)) {
      setFailure(t('provider.switchBeforeRemove'));
      return;
    }
    setFailure(null);
    if ((await write(models)) && isShown()) onSaved();
  };
  return { rows, setRows: setEdited, loaded: stored.data !== null, saving, save, failure: failure ?? stored.error };
}
