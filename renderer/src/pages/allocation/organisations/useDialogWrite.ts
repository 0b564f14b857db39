import { useState } from 'react';
import { errorMessage } from '#page/api/errorMessage.ts';
import { useSave } from '#page/components/useSave.ts';

/** A dialog's write. Its failure shows in the dialog, which stays open for another try. */
export function useDialogWrite<Args extends unknown[]>(write: (...args: Args) => Promise<unknown>, onDone: () => void) {
  const [error, setError] = useState('');
  const { save, saving } = useSave(write, {
    failed(reason) {
      setError(errorMessage(reason) || String(reason));
      return null;
    },
  });
  const submit = async (...args: Args) => {
    if (saving) return;
    setError('');
    if (await save(...args)) onDone();
  };
  return { error, setError, saving, submit };
}
