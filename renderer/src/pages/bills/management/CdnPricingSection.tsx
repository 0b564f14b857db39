import type { ComponentType } from 'react';
import type { ProvAccount } from '#common/accountRecords.ts';

interface CdnPricingSectionProps {
  account: ProvAccount;
  /** Reads the account again. */
  onRefresh: () => Promise<unknown>;
}

export const CdnPricingSection: ComponentType<CdnPricingSectionProps> = () => null;
