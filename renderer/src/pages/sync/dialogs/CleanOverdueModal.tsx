import { Trash2 } from 'lucide-react';
import { useId, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { JobService } from '#page/api/JobService.ts';
import { Input } from '#page/components/Input.tsx';
import { Slider } from '#page/components/Slider.tsx';
import { JobDialog } from './JobDialog.tsx';
import { useJobAction } from './useJobAction.ts';

const FIRST_DAYS = '3';
const SLIDER_DAYS = 30;

/** Deletes the records of all jobs that ended some days ago. */
export function CleanOverdueModal({ onClose }: { onClose: () => void }) {
  const { t } = useTranslation('sync');
  const label = useId();
  const [text, setText] = useState(FIRST_DAYS);
  const days = Number(text);
  const { submit, submitting, error, setError } = useJobAction({
    action: () => JobService.cleanOverdue(days),
    saved: t('bulkTriggered', { days }),
    failed: t('bulkFailed'),
    onClose,
  });
  const change = (next: string) => {
    setText(next);
    setError('');
  };
  return (
    <JobDialog
      title={t('bulkDelete')}
      icon={<Trash2 aria-hidden className="size-4 text-destructive" />}
      tint="bg-destructive/12"
      submitLabel={t('confirmDelete')}
      submitting={submitting}
      error={error}
      onSubmit={() => (days < 1 ? setError(t('daysMin')) : void submit())}
      onClose={onClose}
      className="max-w-md"
    >
      <span id={label} className="font-medium">
        {t('overdueDays')}
      </span>
      <div className="flex items-center gap-4">
        <div className="w-24 shrink-0">
          <Input
            type="number"
            max={365}
            aria-labelledby={label}
            value={text}
            onChange={event => change(event.target.value)}
          />
        </div>
        <Slider
          aria-labelledby={label}
          min={1}
          max={SLIDER_DAYS}
          step={1}
          value={Math.min(Math.max(days || 1, 1), SLIDER_DAYS)}
          onValueChange={([value]) => change(String(value))}
        />
      </div>
      <p className="text-caption text-muted-foreground">{t('bulkHint')}</p>
    </JobDialog>
  );
}
