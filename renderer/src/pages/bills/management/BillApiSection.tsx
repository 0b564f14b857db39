import type { ComponentType } from 'react';
import type { ProvAccount } from '#common/accountRecords.ts';

export const BillApiSection: ComponentType<{ account: ProvAccount }> = () => null;
