import type { ReactNode } from 'react';

/** The plain text among rendered children. */
export function childrenToString(children: ReactNode): string {
  if (typeof children === 'string') return children;
  return Array.isArray(children) ? children.map(childrenToString).join('') : '';
}
