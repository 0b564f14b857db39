import { useTranslation } from 'react-i18next';
import { useKeyedState } from '#page/components/useKeyedState.ts';
import { useSave } from '#page/components/useSave.ts';

/** A lock that is shown as it was just set until the account, which every write has read again, says the same. */
export function useLock(stored: boolean, write: (lock: boolean) => Promise<unknown>) {
  const { t } = useTranslation('bills');
  const [locked, setShown] = useKeyedState(stored, stored);
  const { save, saving } = useSave(write, {
    saved: (_, lock) => t(lock ? 'management.lockSuccess' : 'management.unlockSuccess'),
    failed: t('management.saveFailed'),
  });
  const setLocked = async (lock: boolean) => {
    if (lock !== locked && (await save(lock))) setShown(lock);
  };
  return { locked, setLocked, changing: saving };
}
