import type { ComponentType } from 'react';
import type { ProvAccount } from '#common/accountRecords.ts';

export const LockSection: ComponentType<{ account: ProvAccount }> = () => null;
