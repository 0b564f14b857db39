import type { ComponentType } from 'react';
import type { ProvAccount } from '#common/accountRecords.ts';

interface ResellerSectionProps {
  account: ProvAccount;
  /** Reads the account again. */
  onSaved: () => Promise<unknown>;
}

export const ResellerSection: ComponentType<ResellerSectionProps> = () => null;
