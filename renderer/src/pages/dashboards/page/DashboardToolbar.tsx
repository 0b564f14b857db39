import { Plus, Redo2, Trash2, Undo2 } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { Button } from '#page/components/Button.tsx';
import { CurrencySelector } from '#page/components/CurrencySelector.tsx';
import { IconButton } from '#page/components/IconButton.tsx';
import { PeriodPicker } from '#page/components/period/PeriodPicker.tsx';
import { useDashboardEditor } from '../editor/DashboardEditor.tsx';
import { SaveStatus } from './SaveStatus.tsx';

interface DashboardToolbarProps {
  onDelete: () => void;
  onAddPanel: () => void;
  onUndo: () => void;
  onRedo: () => void;
  canUndo: boolean;
  canRedo: boolean;
  saving?: boolean;
  hasChanges?: boolean;
}

export function DashboardToolbar({
  onDelete,
  onAddPanel,
  onUndo,
  onRedo,
  canUndo,
  canRedo,
  saving = false,
  hasChanges = false,
}: DashboardToolbarProps) {
  const { t } = useTranslation('bills');
  const { period, setPeriod, toCurrency, setToCurrency } = useDashboardEditor();
  return (
    <div className="flex min-h-[52px] shrink-0 flex-wrap items-center gap-x-3 gap-y-2 border-b border-border px-3.5 py-[7px]">
      <SaveStatus saving={saving} hasChanges={hasChanges} />
      <div className="ml-auto flex flex-wrap items-center justify-end gap-x-3 gap-y-2">
        <PeriodPicker compact value={period} onChange={setPeriod} />
        <CurrencySelector variant="toolbar" currency={toCurrency} onChange={setToCurrency} />
        <span aria-hidden className="h-5 w-px shrink-0 bg-border" />
        <div className="flex items-center gap-2">
          <IconButton label={t('dashboard.undo')} disabled={!canUndo} onClick={onUndo}>
            <Undo2 aria-hidden />
          </IconButton>
          <IconButton label={t('dashboard.redo')} disabled={!canRedo} onClick={onRedo}>
            <Redo2 aria-hidden />
          </IconButton>
          <IconButton label={t('dashboard.delete')} onClick={onDelete}>
            <Trash2 aria-hidden />
          </IconButton>
        </div>
        <Button onClick={onAddPanel}>
          <Plus aria-hidden />
          {t('dashboard.addPanel')}
        </Button>
      </div>
    </div>
  );
}
