/*
 * Holds an editable copy of the stored custom models until it is saved. The rows follow the stored
 * list up to the first edit; from then on they come from `edited`, along with the list they
 * started from. Saving cleans the rows, refuses to drop the model in use, and merges the
 * difference into a fresh read of the store.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ModelOption } from '#bridge/agent.ts';
import { errorMessage } from '#page/api/errorMessage.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { withOwnChanges } from '#page/api/withOwnChanges.ts';
import { useWhenShown } from '#page/components/useWhenShown.ts';
import { useSave } from '#page/components/useSave.ts';

/**
 * One shared array, so that `rows` stays the same object between renders while nothing has been
 * read.
 */
const NONE: ModelOption[] = [];

/** Another window may have stored other models since these were read. */
async function changeModels(before: readonly ModelOption[], after: readonly ModelOption[]): Promise<void> {
  const { getClaudeCustomModels, setClaudeCustomModels } = window.qan.agent.engines;
  await setClaudeCustomModels(withOwnChanges(({ id }) => id, before, after, await getClaudeCustomModels()));
}

/** The models that the user has added to Claude Code's own. `usedModel`: what new conversations take of it. */
export function useClaudeCustomModels(usedModel: string | undefined, onSaved: () => void) {
  const { t } = useTranslation('agent');
  const stored = useAsyncData(() => window.qan.agent.engines.getClaudeCustomModels(), [], { gcTime: 0 });
  /** With what they were made of. */
  const [edited, setEdited] = useState<{ before: ModelOption[]; rows: ModelOption[] } | null>(null);
  const [failure, setFailure] = useState<string | null>(null);
  const { save: write, saving } = useSave(changeModels, {
    failed: error => {
      setFailure(errorMessage(error) || t('provider.actionFailed'));
      return null;
    },
  });
  const whenShown = useWhenShown();
  // `before` must stay the list that the edits began with, as `changeModels` takes the user's own
  // changes from the difference between the two.
  const { before, rows } = edited ?? { before: stored.data ?? NONE, rows: stored.data ?? NONE };
  const setRows = (next: ModelOption[]) => setEdited({ before, rows: next });

  const save = async () => {
    // A row without an id is dropped: ids " m1 " and "  " leave only "m1". A label may be empty.
    const models = rows.map(({ id, label }) => ({ id: id.trim(), label: label.trim() })).filter(({ id }) => id);
    const isUsed = ({ id }: ModelOption) => id === usedModel;
    // This concerns only a used model that was among the custom ones; one of the engine's own
    // never stands in `before` and doesn't block the save.
    if (usedModel && before.some(isUsed) && !models.some(isUsed)) {
      setFailure(t('provider.switchBeforeRemove'));
      return;
    }
    setFailure(null);
    if (await write(before, models)) whenShown(onSaved);
  };
  // An empty stored list counts as loaded; only null doesn't. A failure of saving hides one of
  // reading.
  return { rows, setRows, loaded: stored.data !== null, saving, save, failure: failure ?? stored.error };
}
