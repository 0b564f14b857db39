import { useTranslation } from 'react-i18next';
import { useShellBreadcrumb } from '#page/app/context/Breadcrumbs.tsx';
import { useTabMeta } from '#page/app/context/useTabMeta.ts';
import { NotificationChannelManager } from './NotificationChannelManager.tsx';

/** Where bills and alerts can be sent. */
export function NotificationsPage() {
  const { t } = useTranslation('nav');
  const kind = t('notifications');
  useTabMeta({ title: kind, kind, fields: [] });
  useShellBreadcrumb([t('sectionNotification'), kind]);
  return <NotificationChannelManager />;
}
