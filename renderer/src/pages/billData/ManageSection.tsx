import { Wrench } from 'lucide-react';
import { type ComponentType, lazy, type ReactNode, Suspense } from 'react';
import { useTranslation } from 'react-i18next';
import type { ProvAccount } from '#common/accountRecords.ts';
import { LoadingState } from '#page/components/LoadingState.tsx';

interface ManageSectionProps {
  id: string;
  account: ProvAccount;
  /** YYYY-MM: the month whose amounts are overridden. */
  overrideMonth: string;
  /** Reads the account again while it stays on the screen. */
  reload: () => Promise<unknown>;
}

/** Each is loaded when it is first shown. */
const section = <Props extends object>(load: () => Promise<ComponentType<Props>>) =>
  lazy(async () => ({ default: await load() }));

const OverrideSection = section(async () => (await import('./OverrideSection.tsx')).OverrideSection);
const DiscountSection = section(async () => (await import('./DiscountSection.tsx')).DiscountSection);
const LockSection = section(async () => (await import('./LockSection.tsx')).LockSection);
const ClearSection = section(async () => (await import('./ClearSection.tsx')).ClearSection);
const ResellerSection = section(async () => (await import('./ResellerSection.tsx')).ResellerSection);
const CronSection = section(async () => (await import('./CronSection.tsx')).CronSection);
const BillApiSection = section(async () => (await import('./BillApiSection.tsx')).BillApiSection);
const CdnPricingSection = section(async () => (await import('./CdnPricingSection.tsx')).CdnPricingSection);
const UploadSection = section(async () => (await import('./UploadSection.tsx')).UploadSection);
const CustomBillEditSection = section(async () => (await import('./CustomBillEditSection.tsx')).CustomBillEditSection);

const SECTIONS: Readonly<Record<string, (props: ManageSectionProps) => ReactNode>> = {
  override: ({ account, overrideMonth }) => <OverrideSection account={account} month={overrideMonth} />,
  discount: ({ account }) => <DiscountSection account={account} />,
  lock: ({ account }) => <LockSection account={account} />,
  clear: ({ account }) => <ClearSection account={account} />,
  reseller: ({ account, reload }) => <ResellerSection account={account} onSaved={reload} />,
  cron: ({ account }) => <CronSection account={account} />,
  api: ({ account }) => <BillApiSection account={account} />,
  cdnPricing: ({ account, reload }) => <CdnPricingSection account={account} onRefresh={reload} />,
  upload: ({ account }) => <UploadSection account={account} />,
  edit: ({ account }) => <CustomBillEditSection account={account} />,
};

/** The editor behind one entry of the toolbox. */
export function ManageSection(props: ManageSectionProps) {
  const { t } = useTranslation('bills');
  const render = SECTIONS[props.id];
  if (render) return <Suspense fallback={<LoadingState label={t('loading')} />}>{render(props)}</Suspense>;
  return (
    <div className="flex min-h-[200px] flex-col items-center justify-center rounded-card border border-border bg-card px-6 py-8 text-center">
      <Wrench aria-hidden className="mb-3 size-6 text-muted-foreground" />
      <p className="text-title font-semibold">{t('management.comingSoon')}</p>
      <p className="mt-1 text-muted-foreground">{t('management.comingSoonHint')}</p>
    </div>
  );
}
