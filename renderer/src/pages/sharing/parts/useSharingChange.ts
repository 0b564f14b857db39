import { useQueryClient } from '@tanstack/react-query';
import { useTranslation } from 'react-i18next';
import { qk } from '#page/api/queryKeys.ts';
import { useSave } from '#page/components/useSave.ts';
import { refusalText } from './refusalText.ts';

/** Changes with whom something is shared. After each, all that the user sees of it is read anew. */
export function useSharingChange() {
  const { t } = useTranslation('sharing');
  const cache = useQueryClient();
  /** True when all that is on the screen was read. */
  const reload = () =>
    // The change has begun to read it already.
    cache.invalidateQueries({ queryKey: qk.sharing.all() }, { throwOnError: true, cancelRefetch: false }).then(
      () => true,
      () => false,
    );
  const { save, saving } = useSave((_done: string, write: () => Promise<unknown>) => write(), {
    saved: (_answer, done) => done,
    failed: error => refusalText(error, t),
  });
  /** Tells `done` after a success; true then. */
  const change = async (done: string, write: () => Promise<unknown>) => {
    const succeeded = await save(done, write);
    if (succeeded) void reload();
    return succeeded;
  };
  return { change, saving, reload };
}
