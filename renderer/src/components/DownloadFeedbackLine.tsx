import { Check, FolderOpen, X } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { Button } from './Button.tsx';
import type { DownloadFeedback } from './downloadFeedback.ts';

interface DownloadFeedbackLineProps {
  feedback: DownloadFeedback;
  /** Told after a success in place of the path. */
  saved?: string;
  reveal?: string;
}

/** Says where a file was saved, or why it wasn't. */
export function DownloadFeedbackLine({ feedback, saved, reveal }: DownloadFeedbackLineProps) {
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
    <output className="flex items-center gap-2 text-success">
      <Check aria-hidden className="size-4 shrink-0" />
      <span className="min-w-0 flex-1 break-all select-text" title={feedback.path}>
        {saved ?? t('download.success', { path: feedback.path })}
      </span>
      <Button variant="ghost" size="sm" onClick={() => void window.qan.shell?.showItemInFolder?.(feedback.path)}>
        <FolderOpen aria-hidden />
        {reveal ?? t('download.reveal')}
      </Button>
    </output>
  );
}
