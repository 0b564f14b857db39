import { useLocation } from 'react-router';
import { pathTo } from '#common/pathTo.ts';

export const allocationPath = (domainId: string) => pathTo`/allocation/domain/${domainId}`;

/** The open cost centre of an organisation: "" while the organisation itself is open, undefined while another is. */
export function useOpenUnit(domainId: string): string | undefined {
  const { pathname, search } = useLocation();
  return pathname === allocationPath(domainId) ? (new URLSearchParams(search).get('unit') ?? '') : undefined;
}
