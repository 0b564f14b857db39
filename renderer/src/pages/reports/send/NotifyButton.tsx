import { CalendarClock, ChevronRight, Send } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { NotifyPayload } from '#page/api/notificationRecords.ts';
import { Button } from '#page/components/Button.tsx';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '#page/components/DropdownMenu.tsx';
import type { ReportFixedScope } from '../editor/ReportFixedScope.ts';
import { ReportFormDialog } from '../editor/ReportFormDialog.tsx';
import { ChannelItems } from './ChannelItems.tsx';
import { useNotifyChannels } from './useNotifyChannels.ts';

interface NotifyButtonProps {
  payload: NotifyPayload;
  /** Of a shared view. */
  rbacAccessId?: string | undefined;
  /** Also offers to send this scope on a schedule. */
  reportFixed?: ReportFixedScope | undefined;
}

/** Sends the open view to a channel. */
export function NotifyButton({ payload, rbacAccessId = '', reportFixed }: NotifyButtonProps) {
  const { t } = useTranslation('notification');
  const channels = useNotifyChannels(payload, rbacAccessId);
  const [reporting, setReporting] = useState(false);
  const close = () => setReporting(false);
  return (
    <>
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
          {reportFixed && <ReportEntryItem onOpen={() => setReporting(true)} />}
          <ChannelItems channels={channels} />
        </DropdownMenuContent>
      </DropdownMenu>
      {reportFixed && <ReportFormDialog open={reporting} fixed={reportFixed} onClose={close} onSaved={close} />}
    </>
  );
}

function ReportEntryItem({ onOpen }: { onOpen: () => void }) {
  const { t } = useTranslation('bills');
  return (
    <>
      <DropdownMenuItem onSelect={onOpen}>
        <CalendarClock aria-hidden className="text-muted-foreground" />
        <span className="flex-1">{t('overview.scheduledReport')}</span>
        <ChevronRight aria-hidden className="text-muted-foreground" />
      </DropdownMenuItem>
      <DropdownMenuSeparator />
    </>
  );
}
