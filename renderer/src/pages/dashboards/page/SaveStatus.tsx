import { Check } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { Spinner } from '#page/components/Spinner.tsx';

interface SaveStatusProps {
  saving: boolean;
  hasChanges: boolean;
}

export function SaveStatus({ saving, hasChanges }: SaveStatusProps) {
  const { t } = useTranslation('bills');
  const text = saving ? t('dashboard.saving') : t(hasChanges ? 'dashboard.unsaved' : 'dashboard.saved');
  return (
    <output className="flex min-w-0 items-center gap-1.5 text-muted-foreground">
      {saving ? <Spinner className="size-3.5" /> : !hasChanges && <Check aria-hidden className="size-3.5" />}
      <span className="truncate">{text}</span>
    </output>
  );
}
