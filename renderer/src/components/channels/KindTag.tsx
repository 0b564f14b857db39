import { useTranslation } from 'react-i18next';
import { isEmailType } from '../../config/channelKinds.ts';
import { Badge } from '../Badge.tsx';

/** Tells a chat robot from a mailbox. */
export function KindTag({ type }: { type: string }) {
  const { t } = useTranslation('notification');
  return <Badge variant="secondary">{t(isEmailType(type) ? 'Email' : 'robot')}</Badge>;
}
