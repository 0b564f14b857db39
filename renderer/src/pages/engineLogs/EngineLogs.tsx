import {
  FileText,
  FolderOpen,
  type LucideIcon,
  RefreshCw,
  SearchX,
  Terminal,
  TriangleAlert,
  WrapText,
} from 'lucide-react';
import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '#page/components/Button.tsx';
import { cn } from '#page/components/classNames.ts';
import { CopyMark } from '#page/components/CopyMark.tsx';
import { DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '#page/components/Dialog.tsx';
import { LogLines } from './LogLines.tsx';
import { useEngineErrors } from './useEngineErrors.ts';

const FILE = 'qan.log';
const REQUEST_ID = 'Request ID';

export function EngineLogs({ requestId }: { requestId: string | undefined }) {
  const { t } = useTranslation('common');
  return (
    <DialogContent className="h-[min(640px,100vh-88px)] max-w-[920px]">
      <DialogHeader className="flex gap-3">
        <Terminal aria-hidden className="mt-0.5 size-5 shrink-0 text-muted-foreground" />
        <div className="min-w-0">
          <DialogTitle>{t('apiError.logs')}</DialogTitle>
          <DialogDescription className="mt-0.5">
            {t(requestId ? 'apiError.correlatedLogs' : 'apiError.recentLogs')}
          </DialogDescription>
        </div>
      </DialogHeader>
      <Viewer requestId={requestId} />
    </DialogContent>
  );
}

/** Mounted with the dialog's content, so that every opening reads the log anew. */
function Viewer({ requestId }: { requestId: string | undefined }) {
  const { t } = useTranslation('common');
  const { logs, loading, load } = useEngineErrors(requestId);
  const [wrap, setWrap] = useState(false);
  const [copied, setCopied] = useState(false);
  const [problem, setProblem] = useState('');
  const lines = logs ? logs.split('\n') : [];

  const refresh = () => {
    setCopied(false);
    setProblem('');
    load();
  };
  const copy = () =>
    navigator.clipboard.writeText(logs ?? '').then(
      () => {
        setCopied(true);
        setProblem('');
      },
      () => setProblem(t('apiError.copyFailed')),
    );
  const openFolder = () =>
    window.qan.diagnostics.openLogs('engine').then(
      () => setProblem(''),
      () => setProblem(t('apiError.folderFailed')),
    );
  return (
    <>
      <div className="flex flex-wrap items-center gap-x-1 gap-y-1.5 border-b border-rule px-5 py-2">
        <FileText aria-hidden className="size-4 text-muted-foreground" />
        <span className="ml-1 font-mono text-caption">{FILE}</span>
        <span className="mr-auto text-caption text-muted-foreground">
          {`/ ${t(requestId ? 'apiError.currentRequest' : 'apiError.recentErrors')}`}
        </span>
        <Button
          variant="ghost"
          size="sm"
          aria-pressed={wrap}
          className={cn(wrap && 'bg-selected text-foreground')}
          onClick={() => setWrap(!wrap)}
        >
          <WrapText aria-hidden />
          {t('apiError.wrap')}
        </Button>
        <Button variant="ghost" size="sm" disabled={loading} onClick={refresh}>
          <RefreshCw aria-hidden className={cn(loading && 'motion-safe:animate-spin')} />
          {t('apiError.refresh')}
        </Button>
        <Button variant="ghost" size="sm" disabled={!logs || loading} onClick={() => void copy()}>
          <CopyMark copied={copied} />
          {t(copied ? 'apiError.copied' : 'apiError.copyLogs')}
        </Button>
      </div>
      {requestId && (
        <div className="flex items-baseline gap-3 border-b border-rule px-5 py-2 text-caption">
          <span className="shrink-0 text-muted-foreground">{REQUEST_ID}</span>
          <span title={requestId} className="truncate font-mono select-all">
            {requestId}
          </span>
        </div>
      )}
      <LogArea label={t('apiError.logs')} logs={logs} loading={loading}>
        {lines.length > 0 ? <LogLines lines={lines} wrap={wrap} /> : <NoLines logs={logs} loading={loading} />}
      </LogArea>
      <DialogFooter className="py-2">
        <output className={cn('tnum text-caption text-muted-foreground', problem && 'text-destructive')}>
          {problem || t('apiError.lineCount', { count: lines.length })}
        </output>
        <Button variant="outline" size="sm" onClick={() => void openFolder()}>
          <FolderOpen aria-hidden />
          {t('apiError.openFolder')}
        </Button>
      </DialogFooter>
    </>
  );
}

interface LogAreaProps {
  label: string;
  logs: string | null;
  loading: boolean;
  children: ReactNode;
}

/** Shows the latest lines, which are the last. */
function LogArea({ label, logs, loading, children }: LogAreaProps) {
  const area = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    if (area.current) area.current.scrollTop = area.current.scrollHeight;
  }, [logs]);
  return (
    <div
      ref={area}
      role="log"
      aria-live="off"
      aria-label={label}
      aria-busy={loading}
      // Scrolled by keyboard, too.
      // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex
      tabIndex={0}
      className="flex min-h-0 flex-1 flex-col overflow-auto bg-background focus-visible:-outline-offset-2"
    >
      {children}
    </div>
  );
}

function NoLines({ logs, loading }: Pick<LogAreaProps, 'logs' | 'loading'>) {
  const { t } = useTranslation('common');
  const [Icon, text]: [LucideIcon, string] =
    logs !== null
      ? [SearchX, 'apiError.noLogs']
      : loading
        ? [RefreshCw, 'state.loading']
        : [TriangleAlert, 'apiError.logsUnavailable'];
  return (
    <div className="m-auto flex flex-col items-center gap-2 p-6 text-muted-foreground">
      <Icon aria-hidden className={cn('size-5', logs === null && loading && 'motion-safe:animate-spin')} />
      {t(text)}
    </div>
  );
}
