/*
 * Puts a send button with its own dropdown beside a view. `useNotifyChannels` gets the payload and
 * supplies both the button's disabled state and the entries that `ChannelItems` draws. An error in
 * loading the channels leaves the button enabled, because the menu is where the error and its
 * retry are shown.
 */
import { Send } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { NotifyPayload } from '#page/api/notificationRecords.ts';
import { Button } from '#page/components/Button.tsx';
import { DropdownMenu, DropdownMenuContent, DropdownMenuTrigger } from '#page/components/DropdownMenu.tsx';
import { ChannelItems } from './ChannelItems.tsx';
import { useNotifyChannels } from './useNotifyChannels.ts';

interface NotifyButtonProps {
  payload: NotifyPayload;
  /** Of a shared view. */
  rbacAccessId?: string | undefined;
}

/** Sends the open view to a channel. */
export function NotifyButton({ payload, rbacAccessId = '' }: NotifyButtonProps) {
  const { t } = useTranslation('notification');
  // Called here and not inside the menu's content, so a sending's spinner and check mark don't
  // depend on the menu staying open.
  const channels = useNotifyChannels(payload, rbacAccessId);
  return (
    <DropdownMenu>
      {/* A disabled button hears no pointer: what it stands in tells why. */}
      <span title={t(channels.none ? 'noChannels' : 'notifyView')} className="inline-flex">
        <DropdownMenuTrigger asChild disabled={channels.disabled}>
          <Button variant="outline" size="icon" aria-label={t('notifyView')} disabled={channels.disabled}>
            <Send aria-hidden />
          </Button>
        </DropdownMenuTrigger>
      </span>
      <DropdownMenuContent align="end" sideOffset={4} className="max-h-80 max-w-80 min-w-52">
        <ChannelItems channels={channels} />
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
