import { useEffect } from 'react';

/** Tells the page the name of what is open in a panel, and nothing while the panel shows its list. */
export interface DetailPanelProps {
  onDetailChange?: (detail: { label: string } | null) => void;
}

export function useReportedDetail(label: string | undefined, { onDetailChange }: DetailPanelProps): void {
  useEffect(() => {
    if (label === undefined) return;
    onDetailChange?.({ label });
    return () => onDetailChange?.(null);
  }, [label, onDetailChange]);
}
