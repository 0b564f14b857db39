import { LayoutDashboard } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';

/** `children`: the steps from here; absent below the toolbar, which has them. */
export function EmptyDashboard({ children }: { children?: ReactNode }) {
  const { t } = useTranslation('bills');
  return (
    <div className="flex min-h-0 flex-1 flex-col items-center justify-center gap-4 overflow-y-auto p-6 text-center">
      <LayoutDashboard aria-hidden className="size-8 text-muted-foreground" strokeWidth={1.5} />
      <div>
        <h2 className="text-title font-semibold">{t('dashboard.emptyPanel.title')}</h2>
        <p className="mt-1 text-muted-foreground">{t('dashboard.emptyPanel.desc')}</p>
      </div>
      {children && <div className="flex gap-2">{children}</div>}
    </div>
  );
}
