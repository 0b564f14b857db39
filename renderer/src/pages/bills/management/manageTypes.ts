/** One way to correct or steer an account's bills. */
export interface ManageType {
  id: string;
  /** Message key of its name, namespace "bills". */
  labelKey: string;
}

const edit: ManageType = { id: 'edit', labelKey: 'management.edit' };
const corrections: readonly ManageType[] = [
  { id: 'override', labelKey: 'management.override' },
  { id: 'discount', labelKey: 'management.discount' },
  { id: 'lock', labelKey: 'management.lock' },
  { id: 'clear', labelKey: 'management.clear' },
];
const reseller: ManageType = { id: 'reseller', labelKey: 'reseller.tab' };
const cron: ManageType = { id: 'cron', labelKey: 'management.cron' };
const api: ManageType = { id: 'api', labelKey: 'management.api' };
const upload: ManageType = { id: 'upload', labelKey: 'management.upload' };
const cdnPricing: ManageType = { id: 'cdnPricing', labelKey: 'management.cdn.tab' };

/** What accounts of a provider offer, in order. */
export function manageTypesFor(accountType: string): ManageType[] {
  switch (accountType) {
    // All of its bills are entered by hand.
    case 'CustomCloud':
      return [edit];
    // Its bills come as files.
    case 'ECloudValley':
      return [...corrections, upload];
    case 'GCP':
      return [...corrections, reseller, cron];
    case 'AlibabaCloud':
      return [...corrections, cron, api];
    case 'BaishanCloud':
      return [...corrections, cron, cdnPricing];
    case 'Cloudflare':
      return [...corrections, cron, { ...cdnPricing, labelKey: 'cloudflare.source' }];
    default:
      return [...corrections, cron];
  }
}

export const defaultManageType = (accountType: string) => (accountType === 'CustomCloud' ? 'edit' : 'override');
