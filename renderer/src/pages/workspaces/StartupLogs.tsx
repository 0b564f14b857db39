/*
 * Shows an engine's start-up log in two forms that share one view. StartupLogs keeps it behind a
 * button and tells useStartupLogs whether it is open; StartupLogsPanel has it open throughout and
 * adds a copy button. The hook's result goes to LogView, which puts the hook's ref on the element
 * that scrolls.
 */
import { ChevronRight } from 'lucide-react';
import { useId, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '#page/components/Button.tsx';
import { cn } from '#page/components/classNames.ts';
import { CopyMark } from '#page/components/CopyMark.tsx';
import { useCopy } from '#page/components/useCopy.ts';
import { SidePanel } from './SidePanel.tsx';
import { type StartupLogsState, useStartupLogs } from './useStartupLogs.ts';

interface StartupLogsProps {
  /** The local or a shared workspace's. */
  engineId: string;
  failed?: boolean;
}

/**
 * An unavailable log outranks text that is already there, and a log without text shows a notice of
 * its own. The ref comes from the caller's hook, so each result belongs to one LogView.
 */
function LogView({ logs, label, className }: { logs: StartupLogsState; label: string; className?: string }) {
  const { t } = useTranslation('common');
  const { text, unavailable, view } = logs;
  return (
    <pre
      ref={view}
      role="log"
      aria-live="off"
      aria-label={label}
      // Scrolled by keyboard, too.
      // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex
      tabIndex={0}
      className={cn(
        'overflow-y-auto font-mono text-[11px] leading-[18px] break-all whitespace-pre-wrap select-text',
        'text-muted-on-shell focus-visible:-outline-offset-2',
        className,
      )}
    >
      {unavailable ? t('startup.logsUnavailable') : text || t('startup.noLogs')}
    </pre>
  );
}

/** The log behind a button. A failure opens it. */
export function StartupLogs({ engineId, failed = false }: StartupLogsProps) {
  const { t } = useTranslation('common');
  // A failure that is there at the first render opens the log at once, without the comparison
  // below.
  const [open, setOpen] = useState(failed);
  const [hadFailed, setHadFailed] = useState(failed);
  // Setting state while rendering makes React render again at once, and remembering the last value
  // ends that after one round. Only the change to failed opens the log: the user can close it
  // during a failure, and it isn't closed when the failure passes.
  if (failed !== hadFailed) {
    setHadFailed(failed);
    if (failed) setOpen(true);
  }
  const logs = useStartupLogs(engineId, open, failed);
  const id = useId();
  return (
    <div className="text-left">
      <Button
        variant="ghost"
        size="sm"
        className="-ml-2.5"
        aria-expanded={open}
        aria-controls={open ? id : undefined}
        onClick={() => setOpen(!open)}
      >
        <ChevronRight aria-hidden className={cn('transition-transform duration-150', open && 'rotate-90')} />
        {t('startup.logs')}
      </Button>
      {open && (
        <div id={id} className="mt-1 rounded-control bg-foreground/4">
          <LogView logs={logs} label={t('startup.logs')} className="max-h-52 px-3 py-2" />
        </div>
      )}
    </div>
  );
}

/** The log beside the stages, read along. */
export function StartupLogsPanel({ engineId, failed = false }: StartupLogsProps) {
  const { t } = useTranslation('common');
  const logs = useStartupLogs(engineId, true, failed);
  return (
    <SidePanel
      title={t('startup.logsTitle')}
      mark={
        !failed && (
          <span aria-hidden className="size-1.5 rounded-full bg-success motion-safe:animate-pulse" data-live="" />
        )
      }
      action={<CopyButton text={logs.text} />}
    >
      <LogView logs={logs} label={t('startup.logsTitle')} className="min-h-0 flex-1 px-4 py-3" />
    </SidePanel>
  );
}

/**
 * Copies the log itself, not the notice shown in its place: without text the button is disabled.
 */
function CopyButton({ text }: { text: string }) {
  const { t } = useTranslation('common');
  const { copied, copy } = useCopy();
  return (
    <Button variant="ghost" size="sm" className="h-7" disabled={!text} onClick={() => void copy(text)}>
      <CopyMark copied={copied} />
      {t(copied ? 'apiError.copied' : 'apiError.copyLogs')}
    </Button>
  );
}
