/*
 * Puts the engine's jobs behind one button in the title bar. useTasks supplies the active and
 * recent jobs, which set the button's look and fill the list in the popover. While jobs are active
 * the button is a pill with a spinner and their number; otherwise it is a plain icon, with a dot
 * for a failure that hasn't been looked at. Opening the popover is what counts as looking.
 */
import { ListChecks } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { cn } from '#page/components/classNames.ts';
import { Popover, PopoverContent, PopoverTrigger } from '#page/components/Popover.tsx';
import { Spinner } from '#page/components/Spinner.tsx';
import { useAuth } from '../context/AuthContext.tsx';
import { usePanes } from '../context/PanesContext.tsx';
import { TaskList } from './TaskList.tsx';
import { useTasks } from './useTasks.ts';
import { useUnseenFailure } from './useUnseenFailure.ts';

/** What the engine is working on, wherever the user is. */
export function TaskCenter({ triggerClassName }: { triggerClassName: string }) {
  const { t } = useTranslation('sync');
  const { isAuthenticated } = useAuth();
  const { focusedGroupId, openTab } = usePanes();
  const tasks = useTasks();
  const { unseen, markSeen } = useUnseenFailure(tasks.recent);
  const [open, setOpen] = useState(false);
  // Has to stay below the hooks above: React needs them called in the same order on each render,
  // signed in or not.
  if (!isAuthenticated) return null;
  // Counts the queued jobs too, since the active list also holds those in the state 'created'.
  // While this isn't 0 the dot for a failure isn't drawn; `unseen` is kept, and shows once the
  // last job has ended.
  const running = tasks.active.length;
  return (
    <Popover
      open={open}
      onOpenChange={next => {
        setOpen(next);
        // Closing doesn't mark anything as seen.
        if (next) markSeen();
      }}
    >
      <PopoverTrigger
        title={t('tasks.title')}
        aria-label={running ? `${t('tasks.title')} · ${running}` : t('tasks.title')}
        className={
          running
            ? 'tnum app-no-drag flex h-7 shrink-0 items-center gap-1.5 rounded-full bg-brand/12 px-2 text-[11px] font-semibold text-brand-ink transition-colors duration-120 hover:bg-brand/20'
            : cn(triggerClassName, 'relative')
        }
      >
        {running ? (
          <>
            <Spinner className="size-3.5" />
            {running}
          </>
        ) : (
          <>
            <ListChecks aria-hidden className="size-4" />
            {unseen && <span data-unseen="" className="absolute top-1 right-1 size-1.5 rounded-full bg-destructive" />}
          </>
        )}
      </PopoverTrigger>
      <PopoverContent
        align="end"
        sideOffset={6}
        aria-label={t('tasks.title')}
        className="flex w-[380px] max-w-[calc(100vw-16px)] flex-col"
        onOpenAutoFocus={event => event.preventDefault()}
      >
        <header className="flex h-10 shrink-0 items-center justify-between border-b border-rule px-4">
          <h2 className="text-title font-semibold">{t('tasks.title')}</h2>
          <button
            type="button"
            className="rounded text-caption text-brand hover:underline"
            onClick={() => {
              // The popover's state is held here, and setting it directly doesn't go through
              // onOpenChange.
              setOpen(false);
              openTab(focusedGroupId, '/sync');
            }}
          >
            {t('tasks.viewAll')}
          </button>
        </header>
        <TaskList {...tasks} />
      </PopoverContent>
    </Popover>
  );
}
