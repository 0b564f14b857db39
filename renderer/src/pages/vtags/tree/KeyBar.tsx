import { Plus, Tags } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { VTagKey } from '#page/api/VtService.ts';
import { Button } from '#page/components/Button.tsx';
import { Select } from '#page/components/Select.tsx';

interface KeyBarProps {
  vTags: readonly VTagKey[];
  active: VTagKey | undefined;
  onSelectKey: (keyId: string) => void;
  onCreate: () => void;
}

/** The keys where the window has no room for their tree. */
export function KeyBar({ vTags, active, onSelectKey, onCreate }: KeyBarProps) {
  const { t } = useTranslation('vt');
  return (
    <div className="shrink-0 border-b border-border px-3 py-2">
      <div className="flex items-center gap-2">
        <Tags aria-hidden className="size-4 shrink-0 text-muted-foreground" />
        <Select
          ariaLabel={t('keyLabel')}
          value={active?.keyId ?? ''}
          options={vTags.map(({ keyId, key }) => ({ value: keyId, label: key }))}
          className="w-56"
          onChange={onSelectKey}
        />
        <Button variant="outline" size="icon" aria-label={t('newKey')} title={t('newKey')} onClick={onCreate}>
          <Plus aria-hidden />
        </Button>
      </div>
    </div>
  );
}
