import { Download } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '#page/components/Button.tsx';
import { DownloadFeedbackLine } from '#page/components/DownloadFeedbackLine.tsx';
import type { useDownloadRunner } from '#page/components/useDownloadRunner.ts';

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
        <div className="min-w-0 flex-1">{feedback && <DownloadFeedbackLine feedback={feedback} />}</div>
        <Button disabled={busy || disabled} onClick={onDownload}>
          <Download aria-hidden />
          {t(busy ? 'download.downloading' : 'download.download')}
        </Button>
      </div>
    </div>
  );
}
