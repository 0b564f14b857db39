// What other features use of sharing.

export { ShareAccountDialog } from './account/ShareAccountDialog.tsx';
export { SharedDetailTab } from './incoming/SharedDetailTab.tsx';
