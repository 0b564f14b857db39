import type { ComponentType } from 'react';
import type { ProvAccount } from '#common/accountRecords.ts';

export const UploadSection: ComponentType<{ account: ProvAccount }> = () => null;
