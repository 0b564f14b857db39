import { useTranslation } from 'react-i18next';
import type { VTagKey } from '#page/api/VtService.ts';
import { Button } from '#page/components/Button.tsx';
import { Spinner } from '#page/components/Spinner.tsx';
import { ValueButton, ValueButtons } from '../values/ValueButtons.tsx';

interface ValueBarProps {
  vTag: VTagKey;
  count: number;
  total: number;
  busy: boolean;
  onChoose: (valueId: string) => void;
  onCancel: () => void;
}

/** Gives all chosen units one value. */
export function ValueBar({ vTag, count, total, busy, onChoose, onCancel }: ValueBarProps) {
  const { t } = useTranslation('vt');
  const values = vTag.values ?? [];
  return (
    <div className="flex max-w-full items-center gap-2.5 rounded-dialog border border-border bg-popover py-1.5 pr-1.5 pl-4 shadow-float">
      <span className="tnum shrink-0 font-semibold">{t('bills:allocation.edit.selectedOf', { count, total })}</span>
      <span aria-hidden className="h-5 w-px shrink-0 bg-border" />
      <span className="shrink-0 text-muted-foreground">{t('bills:allocation.edit.setTo')}</span>
      {busy && <Spinner className="size-4" />}
      <div className="flex max-h-24 min-w-0 flex-wrap gap-1.5 overflow-y-auto">
        <ValueButtons values={values} disabled={busy} onChoose={onChoose} />
        <ValueButton values={values} valueId="" disabled={busy} onChoose={onChoose} />
      </div>
      <span aria-hidden className="h-5 w-px shrink-0 bg-border" />
      <Button variant="ghost" size="sm" className="text-muted-foreground" onClick={onCancel}>
        {t('cancel')}
      </Button>
    </div>
  );
}
