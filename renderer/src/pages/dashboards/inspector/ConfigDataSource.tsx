/*
 * Lets the user choose which data the current panel shows. The kind chosen at the top decides
 * which editor appears below and whether there is a choice between payment and invoice. Changes go
 * through usePanelSource, and the title hook that runs alongside renames the panel to match.
 */
import type { ComponentType } from 'react';
import { useTranslation } from 'react-i18next';
import { Field } from '#page/components/Field.tsx';
import { SegmentedSwitch } from '#page/components/SegmentedSwitch.tsx';
import type { PanelDataKind } from '../panelDataSource.ts';
import { ChargeItemBillsDataSource } from '../sources/ChargeItemBillsDataSource.tsx';
import { ChargeItemUsageDataSource } from '../sources/ChargeItemUsageDataSource.tsx';
import { DBillsDataSource } from '../sources/DBillsDataSource.tsx';
import { PBillsDataSource } from '../sources/PBillsDataSource.tsx';
import { usePanelSource } from '../sources/usePanelSource.ts';
import { ABillsDataSource } from '../sources/ABillsDataSource.tsx';
import { DataTypeSelect } from './DataTypeSelect.tsx';
import { usePanelAutoTitle } from './usePanelAutoTitle.ts';

/** Of a stored kind that isn't known here, only the kind can be changed. */
const EDITORS: Partial<Record<PanelDataKind, ComponentType>> = {
  vIzoze: ABillsDataSource,
  pBills: PBillsDataSource,
  dBills: DBillsDataSource,
  chargeItemBills: ChargeItemBillsDataSource,
  chargeItemUsage: ChargeItemUsageDataSource,
  chargeItemUsageGroup: ChargeItemBillsDataSource,
};

/** What a panel shows. */
export function ConfigDataSource() {
  const { t } = useTranslation('bills');
  const { source, change } = usePanelSource();
  // Works by its effect alone and returns nothing; the title follows the data only while this
  // component is mounted.
  usePanelAutoTitle();
  // A source without a stored metric is shown as payment, and nothing is written until the user
  // picks one.
  const { type, metric = 'payment' } = source;
  // Two kinds can share an editor, as chargeItemBills and chargeItemUsageGroup do. The key on the
  // element makes React mount it anew between them, so no local state is carried over.
  const Editor = EDITORS[type];
  // Usage is no amount of money, so the choice of payment or invoice is left out for both usage
  // kinds.
  const isMoney = type !== 'chargeItemUsage' && type !== 'chargeItemUsageGroup';
  return (
    <section className="flex flex-col gap-4">
      <header>
        <p className="text-caption text-muted-foreground">{t('dashboard.configureDataSource')}</p>
        <h3 className="text-[14px] font-semibold">{t('dashboard.dataSource')}</h3>
      </header>
      <Field label={t('dashboard.dataType')}>
        <DataTypeSelect value={type} onChange={next => change({ type: next })} />
      </Field>
      {isMoney && (
        <Field label={t('dashboard.metric.label')}>
          <SegmentedSwitch
            ariaLabel={t('dashboard.metric.label')}
            value={metric}
            options={[
              { value: 'payment', label: t('dashboard.metric.payment') },
              { value: 'invoice', label: t('dashboard.metric.invoice') },
            ]}
            onChange={next => change({ metric: next })}
          />
        </Field>
      )}
      <div className="flex flex-col gap-4 rounded-card border border-border p-4">
        <h4 className="font-semibold">{t('dashboard.configuration')}</h4>
        {Editor && <Editor key={type} />}
      </div>
    </section>
  );
}
