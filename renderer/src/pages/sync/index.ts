// What other features use of the data sync.

export { AccountCronSection } from './status/AccountCronSection.tsx';
export { PBillSyncButton } from './status/PBillSyncButton.tsx';
export { SyncStatusButton } from './status/SyncStatusButton.tsx';
export { SyncResourceButton } from './SyncResourceButton.tsx';
