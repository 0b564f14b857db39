import { Send } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { DropdownMenuSub, DropdownMenuSubContent, DropdownMenuSubTrigger } from '#page/components/DropdownMenu.tsx';
import { ChannelItems, useSending } from '#page/pages/reports/index.ts';

interface AnomalyNotifySubmenuProps {
  /** What is sent, told apart from the menu's other subjects. */
  subject: string;
  onSend: (channelId: string) => Promise<unknown>;
}

/** An entry of a menu that sends what the menu is about to a notification channel. */
export function AnomalyNotifySubmenu({ subject, onSend }: AnomalyNotifySubmenuProps) {
  const { t } = useTranslation('notification');
  const channels = useSending(subject, onSend);
  // The engine writes of anomalies in these two languages alone.
  const webhooks = channels.webhooks.map(each => ({
    ...each,
    language: each.language?.startsWith('zh') ? 'zh' : 'en',
  }));
  return (
    <DropdownMenuSub>
      <DropdownMenuSubTrigger disabled={channels.disabled}>
        <Send aria-hidden className="text-success" />
        {t('notifyView')}
      </DropdownMenuSubTrigger>
      <DropdownMenuSubContent sideOffset={2} alignOffset={-4} className="max-w-80">
        <ChannelItems channels={{ ...channels, webhooks }} />
      </DropdownMenuSubContent>
    </DropdownMenuSub>
  );
}
