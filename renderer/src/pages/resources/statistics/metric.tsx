import type { ReactNode } from 'react';

/** A figure with its unit: "3846 GB". */
export const metric = (value: ReactNode, unit: string): ReactNode => (
  <>
    {value}
    <span className="text-[11px] font-semibold opacity-60">{` ${unit}`}</span>
  </>
);
