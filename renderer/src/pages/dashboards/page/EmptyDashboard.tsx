import { LayoutDashboard, Plus } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { Button } from '#page/components/Button.tsx';

interface EmptyDashboardProps {
  onAddPanel: () => void;
  onBack: () => void;
}

export function EmptyDashboard({ onAddPanel, onBack }: EmptyDashboardProps) {
  const { t } = useTranslation('bills');
  return (
    <div className="flex min-h-0 flex-1 flex-col items-center justify-center gap-4 overflow-y-auto p-6 text-center">
      <LayoutDashboard aria-hidden className="size-8 text-muted-foreground" strokeWidth={1.5} />
      <div>
        <h2 className="text-title font-semibold">{t('dashboard.emptyPanel.title')}</h2>
        <p className="mt-1 text-muted-foreground">{t('dashboard.emptyPanel.desc')}</p>
      </div>
      <div className="flex gap-2">
        <Button variant="outline" onClick={onBack}>
          {t('dashboard.back')}
        </Button>
        <Button onClick={onAddPanel}>
          <Plus aria-hidden />
          {t('dashboard.addPanel')}
        </Button>
      </div>
    </div>
  );
}
