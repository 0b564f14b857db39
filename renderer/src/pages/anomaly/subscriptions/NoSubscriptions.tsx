import { Bell } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { Button } from '#page/components/Button.tsx';

export function NoSubscriptions({ onCreate }: { onCreate: () => void }) {
  const { t } = useTranslation('bills');
  return (
    <div className="flex flex-col items-center gap-3 rounded-card border border-dashed border-border px-4 py-8 text-muted-foreground">
      <Bell aria-hidden className="size-6" />
      {t('anomaly.subscriptionsEmpty')}
      <Button variant="outline" onClick={onCreate}>
        {t('anomaly.createSubscription')}
      </Button>
    </div>
  );
}
