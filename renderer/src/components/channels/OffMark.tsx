import { useTranslation } from 'react-i18next';
import type { NotificationChannel } from '#page/api/notificationRecords.ts';

/** Beside the name of a channel that is switched off. */
export function OffMark({ channel: { enabled } }: { channel: Pick<NotificationChannel, 'enabled'> }) {
  const { t } = useTranslation('notification');
  return enabled ? null : <span className="shrink-0 text-caption text-muted-foreground">{t('off')}</span>;
}
