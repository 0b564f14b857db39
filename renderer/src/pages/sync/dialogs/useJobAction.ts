import { qk } from '#page/api/queryKeys.ts';
import { useReread } from '#page/api/useReread.ts';
import { useDialogAction } from '#page/components/useDialogAction.ts';

/** What a dialog about jobs does; afterwards the jobs are read anew. */
export function useJobAction(dialog: Omit<Parameters<typeof useDialogAction>[0], 'onSaved'>) {
  const reread = useReread();
  return useDialogAction({ ...dialog, onSaved: () => reread(qk.jobs.list()) });
}
