/** Reports the person whose detail it shows, and nothing while it shows the list. */
export interface DetailPanelProps {
  onDetailChange?: (detail: { label: string } | null) => void;
}

/** The people with whom the user shares. */
export function UsersPanel(_props: DetailPanelProps) {
  return null;
}
