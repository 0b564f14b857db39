import {
  ChevronRight,
  FileQuestionMark,
  Inbox,
  Lock,
  type LucideIcon,
  RotateCw,
  TriangleAlert,
  Unplug,
} from 'lucide-react';
import { type ReactNode, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { errorMessage } from '../api/errorMessage.ts';
import { Button } from './Button.tsx';
import { cn } from './classNames.ts';

export type StateKind = 'empty' | 'error' | 'crash' | 'offline' | 'forbidden' | 'not-found';
export type StateVariant = 'section' | 'page' | 'inline';

interface KindLook {
  Icon: LucideIcon;
  title: string;
  description?: string;
  role: 'status' | 'alert';
}

const kinds: Record<StateKind, KindLook> = {
  empty: { Icon: Inbox, title: 'state.empty', role: 'status' },
  error: { Icon: TriangleAlert, title: 'queryError.title', role: 'alert' },
  crash: { Icon: TriangleAlert, title: 'state.error', description: 'asyncState.crashDescription', role: 'alert' },
  offline: { Icon: Unplug, title: 'queryError.backendTitle', description: 'queryError.backendDesc', role: 'alert' },
  forbidden: {
    Icon: Lock,
    title: 'asyncState.forbiddenTitle',
    description: 'asyncState.forbiddenDescription',
    role: 'status',
  },
  'not-found': {
    Icon: FileQuestionMark,
    title: 'global.pageNotFound',
    description: 'asyncState.notFoundDescription',
    role: 'status',
  },
};

const DANGER_KINDS: readonly StateKind[] = ['error', 'crash', 'offline'];

export interface StatePanelProps {
  kind?: StateKind;
  title?: ReactNode;
  description?: ReactNode;
  /** Any failure; its message is offered as details. */
  error?: unknown;
  onRetry?: () => unknown;
  /** Follows the retry button. */
  action?: ReactNode;
  variant?: StateVariant;
  className?: string;
}

/** What stands in the place of content that is empty, failed, out of reach or not for this user. */
export function StatePanel({
  kind = 'empty',
  title,
  description,
  error,
  onRetry,
  action,
  variant = 'section',
  className,
}: StatePanelProps) {
  const { t } = useTranslation('common');
  const { failure, retrying, retry } = useRetry(onRetry);
  const look = kinds[kind];
  const inline = variant === 'inline';
  const danger = DANGER_KINDS.includes(kind);
  const hint = description ?? (look.description && t(look.description));
  const details = errorMessage(failure === undefined ? error : failure);
  return (
    <div
      role={look.role}
      className={cn(
        'text-body text-foreground',
        inline
          ? 'flex flex-wrap items-center gap-x-2.5 gap-y-1.5'
          : 'flex w-full flex-col items-center justify-center rounded-card border border-border bg-card px-6 py-8 text-center',
        variant === 'section' && 'min-h-[200px]',
        variant === 'page' && 'min-h-[360px]',
        className,
      )}
    >
      <look.Icon
        aria-hidden
        className={cn(
          'shrink-0',
          inline ? 'size-4' : 'mb-3 size-6',
          danger ? 'text-destructive' : 'text-muted-foreground',
        )}
      />
      <div className={cn('min-w-0', !inline && 'max-w-md text-balance')}>
        <div className={cn('font-medium wrap-anywhere', !inline && 'text-title font-semibold')}>
          {title ?? t(look.title)}
        </div>
        {hint && <div className={cn('text-muted-foreground wrap-anywhere', !inline && 'mt-1')}>{hint}</div>}
      </div>
      {(onRetry || action) && (
        <div className={cn('flex flex-wrap items-center gap-2', !inline && 'mt-4 justify-center')}>
          {onRetry && (
            <Button variant="outline" size="sm" disabled={retrying} onClick={() => void retry()}>
              <RotateCw aria-hidden />
              {retrying ? t('state.loading') : t('queryError.retry')}
            </Button>
          )}
          {action}
        </div>
      )}
      {details && (
        <details className={cn('group max-w-full text-caption', inline ? 'basis-full' : 'mt-4 w-full max-w-xl')}>
          <summary
            className={cn(
              'flex w-fit list-none items-center gap-1 rounded text-muted-foreground hover:text-foreground',
              !inline && 'mx-auto',
            )}
          >
            <ChevronRight aria-hidden className="size-3.5 transition-transform duration-150 group-open:rotate-90" />
            {t('asyncState.errorDetails')}
          </summary>
          <pre className="mt-2 max-h-60 overflow-y-auto rounded-control bg-foreground/5 px-3 py-2 text-left font-sans wrap-anywhere whitespace-pre-wrap text-muted-on-shell select-text">
            {details}
          </pre>
        </details>
      )}
    </div>
  );
}

function useRetry(onRetry: StatePanelProps['onRetry']) {
  const [retrying, setRetrying] = useState(false);
  const [failure, setFailure] = useState<unknown>();
  // A second press can come before the disabled button is drawn.
  const running = useRef(false);
  const retry = async () => {
    if (running.current || !onRetry) return;
    running.current = true;
    setRetrying(true);
    setFailure(undefined);
    try {
      await onRetry();
    } catch (thrown) {
      setFailure(thrown);
    } finally {
      running.current = false;
      setRetrying(false);
    }
  };
  return { failure, retrying, retry };
}
