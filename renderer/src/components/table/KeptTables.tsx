import { createContext, type ReactNode, useContext, useState } from 'react';
import { isRange } from './menuFilterFn.ts';
import type { TableModel } from './useTableModel.ts';

type Settings = Pick<TableModel<object>['state'], 'globalFilter' | 'columnFilters' | 'sorting' | 'columnVisibility'>;
type KeptSettings = Map<string, Settings & { currency: string }>;

const Kept = createContext<KeptSettings | null>(null);

/** Keeps how the tables within are set, which make room for a placeholder while another period loads. */
export function KeptTables({ children }: { children: ReactNode }) {
  const [kept] = useState((): KeptSettings => new Map());
  return <Kept value={kept}>{children}</Kept>;
}

/** For details, which are of one row alone: their tables begin anew. */
export function FreshTables({ children }: { children: ReactNode }) {
  return <Kept value={null}>{children}</Kept>;
}

/**
 * How the table of this name was set when it was last there. Without a name nothing is kept, and nor is a range of amounts
 * in another currency than it was typed in.
 */
export function useKeptSettings(name = '', currency = ''): [Settings | undefined, (settings: Settings) => void] {
  const kept = useContext(Kept);
  const [settings] = useState(() => {
    const last = kept?.get(name);
    if (!last || last.currency === currency) return last;
    return { ...last, columnFilters: last.columnFilters.filter(({ value }) => !isRange(value)) };
  });
  const keep = (now: Settings) => {
    if (name) kept?.set(name, { ...now, currency });
  };
  return [settings, keep];
}
