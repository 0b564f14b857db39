/*
 * Offers the sending of a view as a submenu, for use inside a menu that is already open. It shares
 * the hook and the entries with the button variant, but keeps its open state itself. The tooltip
 * appears only when it is certain that there are no channels, since the row already shows its
 * label.
 */
import { Send } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { NotifyPayload } from '#page/api/notificationRecords.ts';
import { DropdownMenuSub, DropdownMenuSubContent, DropdownMenuSubTrigger } from '#page/components/DropdownMenu.tsx';
import { ChannelItems } from './ChannelItems.tsx';
import { useNotifyChannels } from './useNotifyChannels.ts';

interface NotifyMenuProps {
  payload: NotifyPayload;
  /** Of a shared view. */
  rbacAccessId?: string | undefined;
}

/** The same as an entry of another menu. */
export function NotifyMenu({ payload, rbacAccessId = '' }: NotifyMenuProps) {
  const { t } = useTranslation('notification');
  // Held here so that a click on the row can close the submenu as well as open it; hovering and
  // the keyboard report through `onOpenChange` to the same state.
  const [open, setOpen] = useState(false);
  const channels = useNotifyChannels(payload, rbacAccessId);
  return (
    <DropdownMenuSub open={open} onOpenChange={setOpen}>
      {/* A disabled row hears no pointer: what it stands in tells why. */}
      <span title={channels.none ? t('noChannels') : undefined} className="block">
        <DropdownMenuSubTrigger disabled={channels.disabled} onClick={() => setOpen(!open)}>
          <Send aria-hidden className="text-muted-foreground" />
          <span className="flex-1">{t('notifyView')}</span>
        </DropdownMenuSubTrigger>
      </span>
      <DropdownMenuSubContent className="max-h-80 max-w-80 min-w-52">
        <ChannelItems channels={channels} />
      </DropdownMenuSubContent>
    </DropdownMenuSub>
  );
}
