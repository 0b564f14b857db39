import type { ComponentType } from 'react';
import type { ProvAccount } from '#common/accountRecords.ts';

export const ClearSection: ComponentType<{ account: ProvAccount }> = () => null;
