import type { ProvAccount } from '#common/accountRecords.ts';
import { CdnPricingTable } from './cdn/CdnPricingTable.tsx';
import { CloudflareBillingSettings } from './CloudflareBillingSettings.tsx';

interface CdnPricingSectionProps {
  account: ProvAccount;
  /** Reads the account again. */
  onRefresh: () => Promise<unknown>;
}

/** What an account's traffic costs. Cloudflare bills it itself, unless a contract's prices are chosen. */
export function CdnPricingSection({ account, onRefresh }: CdnPricingSectionProps) {
  if (account.type !== 'Cloudflare') return <CdnPricingTable account={account} onRefresh={onRefresh} />;
  return (
    <div className="flex flex-col gap-3">
      <CloudflareBillingSettings account={account} onSaved={onRefresh} />
      {account.ext?.['billingMode'] !== 'official' && <CdnPricingTable account={account} onRefresh={onRefresh} />}
    </div>
  );
}
