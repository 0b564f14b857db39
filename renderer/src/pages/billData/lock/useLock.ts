import { useTranslation } from 'react-i18next';
import { qk } from '#page/api/queryKeys.ts';
import { useReread } from '#page/api/useReread.ts';
import { useSave } from '#page/components/useSave.ts';
import { useStoredChoice } from '#page/components/useStoredChoice.ts';

/** A lock that the account's record holds. */
export function useLock(accountId: string, stored: boolean, write: (lock: boolean) => Promise<unknown>) {
  const { t } = useTranslation('bills');
  const reread = useReread();
  const { save } = useSave(write, {
    saved: (_, lock) => t(lock ? 'management.lockSuccess' : 'management.unlockSuccess'),
    failed: t('management.saveFailed'),
  });
  const { shown, saving, choose } = useStoredChoice(
    stored,
    async (lock: boolean) => (await save(lock)) && reread(qk.bills.account(accountId)),
  );
  return { locked: shown, setLocked: choose, changing: saving };
}
