import type { ComponentType } from 'react';
import type { ProvAccount } from '#common/accountRecords.ts';

export const DiscountSection: ComponentType<{ account: ProvAccount }> = () => null;
