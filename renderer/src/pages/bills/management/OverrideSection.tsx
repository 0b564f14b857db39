import type { ComponentType } from 'react';
import type { ProvAccount } from '#common/accountRecords.ts';

interface OverrideSectionProps {
  account: ProvAccount;
  /** YYYY-MM. */
  month: string;
}

export const OverrideSection: ComponentType<OverrideSectionProps> = () => null;
