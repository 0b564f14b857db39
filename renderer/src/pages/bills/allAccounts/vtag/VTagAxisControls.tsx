import { useTranslation } from 'react-i18next';
import { Button } from '#page/components/Button.tsx';
import { Select } from '#page/components/Select.tsx';
import { Switch } from '#page/components/Switch.tsx';
import type { VTagAxis } from './useVTagAxis.ts';

/** Turns the virtual tags on and picks one. */
export function VTagAxisControls({ axis }: { axis: VTagAxis }) {
  const { isOn, setOn, key: vtagKey, setKey, keys, read } = axis;
  const { t } = useTranslation('bills');
  const label = t('pbill.analyzeVtag');
  const failed = read.cause !== null && !read.data;
  return (
    <div className="flex items-center gap-2">
      <Switch size="sm" aria-label={label} checked={isOn} onCheckedChange={setOn} />
      <span className="text-muted-foreground">{label}</span>
      {isOn && failed && (
        <Button variant="outline" size="sm" disabled={read.refreshing} onClick={() => void read.refresh()}>
          {t('pbill.retryVtags')}
        </Button>
      )}
      {isOn && !failed && (
        <Select
          ariaLabel={t('group.vtag')}
          value={vtagKey}
          placeholder={read.loading ? t('loading') : t('pbill.noVtagData')}
          disabled={keys.length === 0}
          onChange={setKey}
          options={[...new Set(vtagKey ? [...keys, vtagKey] : keys)].map(value => ({ value, label: value }))}
          className="h-8 w-40"
        />
      )}
    </div>
  );
}
