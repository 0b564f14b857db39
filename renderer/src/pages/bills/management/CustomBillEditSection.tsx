import type { ComponentType } from 'react';
import type { ProvAccount } from '#common/accountRecords.ts';

export const CustomBillEditSection: ComponentType<{ account: ProvAccount }> = () => null;
