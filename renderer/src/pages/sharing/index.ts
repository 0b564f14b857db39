// What other features use of sharing.

export { SharedDetailTab } from './incoming/SharedDetailTab.tsx';
