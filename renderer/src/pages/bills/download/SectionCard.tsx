import { Check, Download, FolderOpen, X } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '#page/components/Button.tsx';
import type { DownloadFeedback, useDownloadRunner } from './useDownloadRunner.ts';

interface SectionCardProps extends Pick<ReturnType<typeof useDownloadRunner>, 'busy' | 'feedback'> {
  /** Something has still to be chosen. */
  disabled: boolean;
  onDownload: () => void;
  children: ReactNode;
}

/** What one kind of download asks, and its button. */
export function SectionCard({ busy, feedback, disabled, onDownload, children }: SectionCardProps) {
  const { t } = useTranslation('bills');
  return (
    <div className="flex flex-col gap-4 pt-4">
      <div className="grid gap-4 *:min-w-0 sm:grid-cols-2">{children}</div>
      <div className="flex items-center gap-3">
        <div className="min-w-0 flex-1">{feedback && <FeedbackLine feedback={feedback} />}</div>
        <Button disabled={busy || disabled} onClick={onDownload}>
          <Download aria-hidden />
          {t(busy ? 'download.downloading' : 'download.download')}
        </Button>
      </div>
    </div>
  );
}

function FeedbackLine({ feedback }: { feedback: DownloadFeedback }) {
  const { t } = useTranslation('bills');
  if (feedback.kind === 'error') {
    return (
      <p role="alert" className="flex items-start gap-2 text-destructive">
        <X aria-hidden className="mt-0.5 size-4 shrink-0" />
        <span className="min-w-0 wrap-anywhere select-text">{feedback.text}</span>
      </p>
    );
  }
  return (
    <output className="flex items-start gap-2 text-success">
      <Check aria-hidden className="mt-0.5 size-4 shrink-0" />
      <span className="min-w-0 flex-1 break-all select-text">{t('download.success', { path: feedback.path })}</span>
      <Button variant="ghost" size="sm" onClick={() => void window.qan.shell?.showItemInFolder?.(feedback.path)}>
        <FolderOpen aria-hidden />
        {t('download.reveal')}
      </Button>
    </output>
  );
}
