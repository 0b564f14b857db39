import { ChartColumn, Ellipsis, ScanSearch } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { Metric } from '#common/billRecords.ts';
import { Badge } from '#page/components/Badge.tsx';
import { cn } from '#page/components/classNames.ts';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '#page/components/DropdownMenu.tsx';
import { IconButton } from '#page/components/IconButton.tsx';
import { isPlainClick } from '#page/components/table/isPlainClick.ts';
import { MoneyCell } from '#page/components/table/MoneyCell.tsx';
import { type ChargeType, getAnomalyRange } from '../days/anomalyRange.ts';
import type { AnomalyEntry } from '../days/buildAnomalyExtData.ts';
import { AnomalyNotifySubmenu } from './AnomalyNotifySubmenu.tsx';

interface AnomalyRowProps {
  entry: AnomalyEntry;
  chargeType: ChargeType;
  billType: Metric;
  currency: string;
  /** Says of days that aren't flagged what became of them. */
  showStatus: boolean;
  onReport: (entry: AnomalyEntry) => void;
  onDetail: (entry: AnomalyEntry) => void;
  onSend: (entry: AnomalyEntry, channelId: string) => Promise<unknown>;
  menuExtra?: ((entry: AnomalyEntry) => ReactNode) | undefined;
}

/** One day. All of it opens the analysis, except the menu at its end. */
export function AnomalyRow({ entry, chargeType, billType, currency, showStatus, ...actions }: AnomalyRowProps) {
  const { t } = useTranslation('bills');
  const { onReport, onDetail, onSend, menuExtra } = actions;
  const { bill, anomaly } = entry;
  const { isAnomaly, skipped } = getAnomalyRange(anomaly, chargeType, billType);
  const { curr, prev } = bill[billType];
  const status = isAnomaly ? 'destructive' : skipped ? 'warning' : 'success';
  return (
    <tr
      tabIndex={0}
      aria-label={`${bill.timestamp} · ${t('anomaly.viewReport')}`}
      className={cn(
        'h-9 border-t border-rule transition-colors duration-150 hover:bg-accent focus-visible:-outline-offset-2',
        isAnomaly && 'bg-destructive/5',
      )}
      onClick={event => isPlainClick(event) && onReport(entry)}
      onKeyDown={event => {
        if (event.target !== event.currentTarget || !['Enter', ' '].includes(event.key)) return;
        event.preventDefault();
        onReport(entry);
      }}
    >
      <td className="truncate px-3 pl-4">
        <span className="flex items-center gap-2.5">
          <span
            aria-hidden
            className={cn(
              'size-2 shrink-0 rounded-full',
              { destructive: 'bg-destructive', warning: 'bg-warning', success: 'bg-success' }[status],
            )}
          />
          <span className="tnum">{bill.timestamp}</span>
          {showStatus && !isAnomaly && (
            <Badge variant={status}>{t(skipped ? 'anomaly.tipIgnored' : 'anomaly.statusNormal')}</Badge>
          )}
        </span>
      </td>
      <td className="px-3 text-right">
        <MoneyCell
          value={curr[chargeType]}
          previous={chargeType === 'onDemand' ? prev[chargeType] : undefined}
          currency={bill.currency || currency}
          pill={billType === 'payment'}
          strong
        />
      </td>
      <td className="p-0">
        {/* All of the cell, so that a near miss isn't taken for the row. */}
        <div data-no-row-click="" className="flex h-9 items-center justify-end pr-3">
          <DropdownMenu>
            <DropdownMenuTrigger asChild>
              <IconButton label={t('anomaly.colTools')}>
                <Ellipsis aria-hidden />
              </IconButton>
            </DropdownMenuTrigger>
            <DropdownMenuContent align="end">
              <DropdownMenuItem onSelect={() => onReport(entry)}>
                <ScanSearch aria-hidden className="text-warning" />
                {t('anomaly.viewReport')}
              </DropdownMenuItem>
              <DropdownMenuItem onSelect={() => onDetail(entry)}>
                <ChartColumn aria-hidden className="text-muted-foreground" />
                {t('anomaly.viewDetail')}
              </DropdownMenuItem>
              {menuExtra?.(entry)}
              <DropdownMenuSeparator />
              <AnomalyNotifySubmenu subject={billType} onSend={channelId => onSend(entry, channelId)} />
            </DropdownMenuContent>
          </DropdownMenu>
        </div>
      </td>
    </tr>
  );
}
