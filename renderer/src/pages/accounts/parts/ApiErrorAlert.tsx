import { ChevronRight, X } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { ApiError } from '#page/api/apiRequest.ts';
import { Alert } from '#page/components/Alert.tsx';
import { Button } from '#page/components/Button.tsx';
import { EngineLogsButton } from '#page/pages/engineLogs/index.ts';
import { errorDetails } from './errorDetails.ts';

interface ApiErrorAlertProps {
  error: Error | string;
  onDismiss: () => void;
}

/** A refused write, with what the cloud provider said to it. */
export function ApiErrorAlert({ error, onDismiss }: ApiErrorAlertProps) {
  const { t } = useTranslation('common');
  const message = typeof error === 'string' ? error : error.message;
  const details = errorDetails(error);
  return (
    <Alert variant="destructive" className="relative pr-10">
      <div className="font-medium wrap-anywhere select-text">{message}</div>
      {details && <ErrorDetails error={error} message={message} details={details} />}
      <EngineLogsButton requestId={error instanceof ApiError ? error.requestId : undefined} />
      <button
        type="button"
        aria-label={t('action.close')}
        title={t('action.close')}
        onClick={onDismiss}
        className="absolute top-2 right-2 flex size-6 items-center justify-center rounded-control hover:bg-destructive/12"
      >
        <X aria-hidden className="size-4" />
      </button>
    </Alert>
  );
}

interface ErrorDetailsProps extends Pick<ApiErrorAlertProps, 'error'> {
  message: string;
  details: Record<string, unknown>;
}

function ErrorDetails({ error, message, details }: ErrorDetailsProps) {
  const { t } = useTranslation('common');
  // Only says something about the error that was copied.
  const [copy, setCopy] = useState<{ error: unknown; done: boolean }>();
  const outcome = copy?.error === error ? copy : undefined;
  const copyAll = async () => {
    const done = await navigator.clipboard.writeText(JSON.stringify({ message, ...details }, null, 2)).then(
      () => true,
      () => false,
    );
    setCopy({ error, done });
  };
  return (
    <details className="group mt-1 text-caption">
      <summary className="flex w-fit list-none items-center gap-1 rounded opacity-90 hover:opacity-100">
        <ChevronRight aria-hidden className="size-3.5 transition-transform duration-150 group-open:rotate-90" />
        {t('apiError.details')}
      </summary>
      <pre className="mt-1.5 max-h-60 overflow-y-auto rounded-control bg-destructive/6 px-3 py-2 font-mono text-[11px] leading-4 break-all whitespace-pre-wrap text-foreground select-text">
        {JSON.stringify(details, null, 2)}
      </pre>
      <Button
        variant="link"
        size="sm"
        className="mt-1 h-6 px-0 text-caption text-destructive"
        onClick={() => void copyAll()}
      >
        {t(outcome?.done ? 'apiError.copied' : 'apiError.copy')}
      </Button>
      {outcome?.done === false && <div>{t('apiError.copyFailed')}</div>}
    </details>
  );
}
