/*
 * Shows a dialog while a question to leave is open, and passes the user's choice to whoever asked.
 * The question comes from the leaveQuestion store, the names from the set of unstored writes. Two
 * effects link it to the host: one reports whether anything is unstored, the other asks before a
 * reload.
 */
import { useEffect, useSyncExternalStore } from 'react';
import { useTranslation } from 'react-i18next';
import { unstored } from '#page/api/unstored.ts';
import { Button } from '#page/components/Button.tsx';
import { useStore } from '#page/components/createStore.ts';
import {
  Dialog,
  DialogBody,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#page/components/Dialog.tsx';
import { leaveQuestion, mayLeave } from '#page/components/mayLeave.ts';
import { Spinner } from '#page/components/Spinner.tsx';

/**
 * Joined into one string because useSyncExternalStore compares snapshots by identity: a new array
 * at each call would render without end. Equal names appear once and missing ones are dropped.
 */
const namesOf = () => [...new Set([...unstored].map(({ name }) => name))].filter(Boolean).join('\n');

/** Says what is still being stored while the page or the program waits to be left. It closes by itself. */
export function LeaveQuestion() {
  const { t } = useTranslation('common');
  const answer = useStore(leaveQuestion);
  const names = useSyncExternalStore(unstored.subscribe, namesOf);
  // The host only asks the page if there is something to wait for. It hears of that at once.
  useEffect(() => {
    let told = false;
    return unstored.subscribe(() => {
      // Only a change between none and some is sent. With two writes the size goes 0, 1, 2, 1, 0,
      // and the host hears true at the first step and false at the last.
      const isAny = unstored.size > 0;
      if (isAny !== told) window.qan.app.setUnstored(isAny);
      told = isAny;
    });
  }, []);
  useEffect(
    () => window.qan.app.onReload(() => void mayLeave().then(leaves => leaves && window.location.reload())),
    [],
  );
  // Closing the dialog in another way, as with Escape, counts as Cancel.
  return (
    <Dialog open={answer !== null} onOpenChange={open => open || answer?.(false)}>
      <DialogContent className="max-w-[440px]">
        <DialogHeader>
          <DialogTitle className="flex items-center gap-2">
            <Spinner className="size-4" />
            {t('leaving.title')}
          </DialogTitle>
        </DialogHeader>
        <DialogBody className="flex flex-col gap-3">
          {names && <p className="font-medium wrap-anywhere whitespace-pre-line">{names}</p>}
          <DialogDescription className="mt-0">{t('leaving.lost')}</DialogDescription>
        </DialogBody>
        <DialogFooter>
          <Button variant="outline" onClick={() => answer?.(false)}>
            {t('action.cancel')}
          </Button>
          <Button onClick={() => answer?.(true)}>{t('leaving.leave')}</Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
