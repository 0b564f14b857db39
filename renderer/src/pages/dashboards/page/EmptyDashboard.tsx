import { LayoutDashboard, TriangleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';

interface EmptyDashboardProps {
  /** There are panels, but in a form that isn't known. */
  isUnreadable: boolean;
  /** The steps from here; absent below the toolbar, which has them. */
  children?: ReactNode;
}

export function EmptyDashboard({ isUnreadable, children }: EmptyDashboardProps) {
  const { t } = useTranslation('bills');
  const Icon = isUnreadable ? TriangleAlert : LayoutDashboard;
  return (
    <div className="flex min-h-0 flex-1 flex-col items-center justify-center gap-4 overflow-y-auto p-6 text-center">
      <Icon aria-hidden className="size-8 text-muted-foreground" strokeWidth={1.5} />
      <div>
        <h2 className="text-title font-semibold">
          {t(isUnreadable ? 'dashboard.unreadable.title' : 'dashboard.emptyPanel.title')}
        </h2>
        <p className="mt-1 text-muted-foreground">
          {t(isUnreadable ? 'dashboard.unreadable.desc' : 'dashboard.emptyPanel.desc')}
        </p>
      </div>
      {children && <div className="flex gap-2">{children}</div>}
    </div>
  );
}
