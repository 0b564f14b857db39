import { Send } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { DimensionFilter, TimePeriod } from '#common/billRecords.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import { Button } from '#page/components/Button.tsx';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuLabel,
  DropdownMenuTrigger,
} from '#page/components/DropdownMenu.tsx';
import { ChannelItems, useNotifyChannels } from '#page/pages/reports/index.ts';

interface GroupNotifyButtonProps {
  accountId: string;
  groupBy: string;
  groupKey: string;
  granularity: string;
  timePeriod: TimePeriod;
  currency: string;
  dims: DimensionFilter[];
  tag?: DimensionFilter | null | undefined;
}

/** Sends the bill of one group to a notification channel. */
export function GroupNotifyButton({ accountId, groupBy, groupKey, currency, tag, ...view }: GroupNotifyButtonProps) {
  const { t } = useTranslation('notification');
  const { rbacAccessId = '' } = useGrant();
  const group = { topic: 'ABillGroup' as const, accountId, groupBy, groupKey };
  const channels = useNotifyChannels({ ...view, ...group, ...(tag && { tag }), toCurrency: currency }, rbacAccessId);
  return (
    <DropdownMenu>
      <DropdownMenuTrigger asChild>
        <Button variant="ghost" size="icon" className="size-7" title={t('notifyGroup')} aria-label={t('notifyGroup')}>
          <Send aria-hidden className="size-3.5" />
        </Button>
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end" className="max-w-80">
        <DropdownMenuLabel className="normal-case">{t('notifyGroup')}</DropdownMenuLabel>
        {channels.none && <div className="px-2 py-1.5 text-muted-foreground">{t('noChannels')}</div>}
        <ChannelItems channels={channels} />
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
