import { CalendarDays, Gauge, PenLine } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ProvAccount } from '#common/accountRecords.ts';
import type { BillFilters, Metric } from '#common/billRecords.ts';
import { stillThere } from '#page/api/changeStored.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import { METRICS } from '#page/billParts/controls/BillMetricSwitch.tsx';
import { Badge } from '#page/components/Badge.tsx';
import { Button } from '#page/components/Button.tsx';
import { cn } from '#page/components/classNames.ts';
import { NoValue } from '#page/components/NoValue.tsx';
import { Select } from '#page/components/Select.tsx';
import { anomalyCountFor } from '../days/anomalySummary.ts';
import type { ChargeType } from '../days/anomalyRange.ts';
import { type AnomalyExtData, nameOfData } from '../days/buildAnomalyExtData.ts';
import { AnomalyEditParamsOnDemand } from '../params/AnomalyEditParamsOnDemand.tsx';
import { AnomalyEditParamsSubscription } from '../params/AnomalyEditParamsSubscription.tsx';
import type { AnomalyViewScope } from './AnomalyViewScope.ts';

interface AnomalyOverviewProps extends BillFilters {
  account?: ProvAccount | undefined;
  scope?: AnomalyViewScope | undefined;
  chargeType: ChargeType;
  data: readonly AnomalyExtData[];
  groupKey: string;
  onGroupKeyChange: (key: string) => void;
  billType: Metric;
  onBillTypeChange: (billType: Metric) => void;
  onRefresh: () => Promise<readonly AnomalyExtData[]>;
}

/** What a column shows, with the number of anomalies of everything else that it could show. */
export function AnomalyOverview({
  account,
  scope,
  chargeType,
  data,
  groupKey,
  onGroupKeyChange,
  billType,
  onBillTypeChange,
  onRefresh,
  ...filters
}: AnomalyOverviewProps) {
  const { t } = useTranslation('bills');
  const { isShared } = useGrant();
  const [editing, setEditing] = useState(false);
  const [edited, setEdited] = useState<AnomalyExtData>();
  const active = data.find(bucket => bucket.groupKey.key === groupKey) ?? data[0];
  if (!active) return null;

  const onDemand = chargeType === 'onDemand';
  const TitleIcon = onDemand ? Gauge : CalendarDays;
  // The editor stays with the group that it was opened for.
  const findEdited = (buckets: readonly AnomalyExtData[]) =>
    buckets.find(bucket => bucket.groupKey.key === edited?.groupKey.key);
  const subject = findEdited(data) ?? edited;
  const editor = {
    open: editing,
    onClose: () => setEditing(false),
    onRefresh: async () => stillThere(findEdited(await onRefresh())),
  };
  const AccountEditor = onDemand ? AnomalyEditParamsOnDemand : AnomalyEditParamsSubscription;
  return (
    <section className="flex flex-col gap-2 rounded-card border border-border bg-card px-4 pt-2 pb-3">
      <div className="flex h-8 items-center gap-2">
        <TitleIcon aria-hidden className="size-4 shrink-0 text-muted-foreground" />
        <h2 className="text-title font-semibold whitespace-nowrap">
          {t(onDemand ? 'anomaly.chargeOnDemand' : 'anomaly.chargeSubscription')}
        </h2>
        {/* The choice below says it, too: where there is no room, it falls to a second line that isn't seen. */}
        <div className="flex h-[18px] min-w-0 flex-1 flex-wrap overflow-hidden before:h-full before:content-['']">
          <Badge variant={billType === 'payment' ? 'info' : 'destructive'} className="max-w-none">
            {t(`usage.${billType}`)}
          </Badge>
        </div>
        {!isShared && (
          <Button
            variant="ghost"
            size="sm"
            className="-mr-2.5"
            onClick={() => {
              setEdited(active);
              setEditing(true);
            }}
          >
            <PenLine aria-hidden />
            {t('anomaly.editParams')}
          </Button>
        )}
      </div>
      <div className="flex flex-wrap gap-2">
        <Select
          ariaLabel={t('anomaly.selectGroup')}
          className="h-8 min-w-0 grow-999 basis-44"
          value={active.groupKey.key}
          onChange={onGroupKeyChange}
          options={data.map((bucket, index) => {
            const name = nameOfData(bucket);
            return {
              value: bucket.groupKey.key,
              label: (
                <Barred billType={billType}>
                  <span className="min-w-0 flex-1 truncate" title={name}>
                    {index === 0 ? name : `↳ ${name}`}
                  </span>
                  <Count count={anomalyCountFor(bucket.summary, chargeType, billType)} />
                </Barred>
              ),
            };
          })}
        />
        <Select
          ariaLabel={t('anomaly.billType')}
          className="h-8 w-auto min-w-36 grow"
          value={billType}
          onChange={onBillTypeChange}
          options={METRICS.map(value => ({
            value,
            label: <Barred billType={value}>{t(`usage.${value}`)}</Barred>,
          }))}
        />
      </div>
      {subject &&
        (scope
          ? scope.renderEditParams({ data: subject, chargeType, ...editor })
          : account && <AccountEditor account={account} data={subject} {...editor} {...filters} />)}
    </section>
  );
}

/** A bar in the colour of a bill type in front of what it concerns. */
function Barred({ billType, children }: { billType: Metric; children: ReactNode }) {
  return (
    <span className="flex w-full min-w-0 items-center gap-2">
      <span
        aria-hidden
        className={cn('h-4 w-[3px] shrink-0 rounded-full', billType === 'payment' ? 'bg-info' : 'bg-destructive')}
      />
      {children}
    </span>
  );
}

function Count({ count }: { count: number }) {
  const { t } = useTranslation('bills');
  if (count <= 0) return <NoValue />;
  return <Badge variant="destructive" className="tnum">{`${count} ${t('anomaly.countSuffix')}`}</Badge>;
}
