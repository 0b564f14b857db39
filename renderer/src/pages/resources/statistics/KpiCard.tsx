import { ChevronRight, CircleCheck, type LucideIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { Card } from '#page/components/Card.tsx';
import { cn } from '#page/components/classNames.ts';
import { MoneyFigures } from '#page/components/money/MoneyFigures.tsx';
import type { KpiAlert } from './toggleAlertFilter.ts';

export interface KpiItem {
  id: string;
  icon?: LucideIcon;
  label: string;
  value: ReactNode;
  /** Says more about the value. */
  sub?: ReactNode;
  tone?: 'success' | 'muted';
}

interface KpiCardProps {
  /** The first is the headline. */
  items: readonly [KpiItem, ...KpiItem[]];
  alerts?: readonly KpiAlert[];
  /** The workspace's filter as "id:value". */
  activeFilterId?: string | undefined;
  onAlertClick?: (alert: KpiAlert) => void;
  /** Says so when there is nothing to look at. */
  showClear?: boolean;
  actions?: ReactNode;
  footnote?: ReactNode;
}

const valueLook = ({ tone }: KpiItem) =>
  tone === 'success' ? 'text-success' : tone === 'muted' ? 'text-muted-foreground' : 'text-foreground';

const rule = 'border-t border-rule px-4 py-2.5';

/** What a product comes to, and what of it needs a look. */
export function KpiCard({
  items: [headline, ...items],
  alerts = [],
  activeFilterId,
  onAlertClick,
  showClear = false,
  actions,
  footnote,
}: KpiCardProps) {
  const { t } = useTranslation('resource');
  return (
    <Card className="min-w-0 gap-0 py-0">
      <div className="flex items-start justify-between gap-3 px-4 pt-3">
        <div className="min-w-0">
          <div className="truncate text-caption text-muted-foreground">{headline.label}</div>
          <div className={cn('tnum text-[28px] leading-8 font-semibold tracking-[-0.02em]', valueLook(headline))}>
            {typeof headline.value === 'string' ? <MoneyFigures text={headline.value} /> : headline.value}
          </div>
          {headline.sub && <div className="tnum text-caption text-muted-foreground">{headline.sub}</div>}
        </div>
        {actions && <div className="flex shrink-0 items-center gap-1">{actions}</div>}
      </div>
      {/* Two on a line, where large figures leave their names room. */}
      <div className="grid grid-cols-[repeat(auto-fill,minmax(max(184px,50%-13px),1fr))] gap-x-6 gap-y-1.5 px-4 pt-2.5 pb-3">
        {items.map(item => (
          <div key={item.id} className="flex min-w-0 items-center gap-2">
            {item.icon && <item.icon aria-hidden className="size-3.5 shrink-0 text-muted-foreground" />}
            <span className="truncate text-caption text-muted-foreground" title={item.label}>
              {item.label}
            </span>
            <span className="tnum ml-auto flex items-baseline gap-1.5 whitespace-nowrap">
              <span className={cn('font-semibold', valueLook(item))}>{item.value}</span>
              {item.sub && <span className="text-caption text-muted-foreground">{item.sub}</span>}
            </span>
          </div>
        ))}
      </div>
      {alerts.length > 0 && (
        <div className={cn(rule, 'px-2')}>
          <h3 className="px-2 pb-1 text-caption text-muted-foreground">{t('workspace.attention')}</h3>
          {alerts.map(alert => (
            <AlertRow
              key={alert.id}
              alert={alert}
              active={!!alert.filter && `${alert.filter.id}:${alert.filter.value}` === activeFilterId}
              onClick={() => onAlertClick?.(alert)}
            />
          ))}
        </div>
      )}
      {alerts.length === 0 && showClear && (
        <div className={cn(rule, 'flex items-center gap-2')}>
          <CircleCheck aria-hidden className="size-4 text-success" />
          {t('workspace.allClear')}
        </div>
      )}
      {footnote && <div className={cn(rule, 'mt-auto text-[11px] text-muted-foreground')}>{footnote}</div>}
    </Card>
  );
}

const TONE_TEXT = { high: 'text-orange', mid: 'text-info', low: 'text-muted-foreground' };
const TONE_ACTIVE_BG = { high: 'bg-orange/16', mid: 'bg-info/12', low: 'bg-secondary' };

interface AlertRowProps {
  alert: KpiAlert;
  active: boolean;
  onClick: () => void;
}

function AlertRow({ alert, active, onClick }: AlertRowProps) {
  const { t } = useTranslation('resource');
  const { label, count, tone, filter, go, icon: Icon } = alert;
  const tint = active ? TONE_ACTIVE_BG[tone] : tone === 'high' ? 'bg-orange/6' : '';
  return (
    <button
      type="button"
      disabled={!filter && !go}
      aria-pressed={filter ? active : undefined}
      title={filter && t('workspace.clickToFilter')}
      className={cn(
        'mb-px flex h-7 w-full items-center gap-2 rounded-control px-2 text-left enabled:hover:bg-accent/55',
        tint,
      )}
      onClick={onClick}
    >
      <Icon aria-hidden className={cn('size-3.5 shrink-0', TONE_TEXT[tone])} />
      <span className="min-w-0 flex-1 truncate">{label}</span>
      <span className={cn('tnum font-semibold', TONE_TEXT[tone])}>{count}</span>
      <ChevronRight aria-hidden className="size-3.5 shrink-0 text-muted-foreground" />
    </button>
  );
}
