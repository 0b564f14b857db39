import { Check, FolderOpen, X } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { Button } from './Button.tsx';
import type { DownloadFeedback } from './useDownloadRunner.ts';

/** Says where a file was saved, or why it wasn't. */
export function DownloadFeedbackLine({ feedback }: { feedback: DownloadFeedback }) {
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
