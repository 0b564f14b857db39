import type { ComponentType } from 'react';
import type { ProvAccount } from '#common/accountRecords.ts';

export const CronSection: ComponentType<{ account: ProvAccount }> = () => null;
