import type { DetailPanelProps } from '../users/UsersPanel.tsx';

/** The teams with which the user shares. */
export function TeamsPanel(_props: DetailPanelProps) {
  return null;
}
