// What other features may use of reports and of sending a view.

export type { ReportFixedScope } from './editor/ReportFixedScope.ts';
export { ReportFormDialog } from './editor/ReportFormDialog.tsx';
export { ChannelItems } from './send/ChannelItems.tsx';
export { NotifyButton } from './send/NotifyButton.tsx';
export { NotifyMenu } from './send/NotifyMenu.tsx';
export { useNotifyChannels, useSending } from './send/useNotifyChannels.ts';
