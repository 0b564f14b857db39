import type { ReactNode } from 'react';

/** What a row opens into, set under the text that follows `expandColumn`. */
export function RowDetail({ children }: { children: ReactNode }) {
  return <div className="pt-0.5 pr-3 pb-3 pl-[43px]">{children}</div>;
}
