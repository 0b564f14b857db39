import { useState } from 'react';
import { errorMessage } from '#page/api/errorMessage.ts';
import { qk } from '#page/api/queryKeys.ts';
import { useReread } from '#page/api/useReread.ts';
import { useIsShown } from '#page/components/useIsShown.ts';
import { useSave } from '#page/components/useSave.ts';

interface DialogAction {
  action: () => Promise<unknown>;
  saved: string;
  /** Shown after a failure without a reason. */
  failed: string;
  onClose: () => void;
}

/** What a dialog about jobs does: it shows a failure in place and stays open, else it closes and the jobs are read anew. */
export function useDialogAction({ action, saved, failed, onClose }: DialogAction) {
  const reread = useReread();
  const [error, setError] = useState('');
  // Who closes the dialog early may have opened the next one by the time the answer comes.
  const isShown = useIsShown();
  const { save, saving } = useSave(action, {
    saved,
    failed: failure => {
      const reason = errorMessage(failure) || failed;
      setError(reason);
      return isShown() ? null : reason;
    },
  });
  const submit = async () => {
    if (saving) return;
    setError('');
    if (!(await save())) return;
    void reread(qk.jobs.lists());
    if (isShown()) onClose();
  };
  return { submit, submitting: saving, error, setError };
}
