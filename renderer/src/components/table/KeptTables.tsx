import { createContext, type ReactNode, useContext, useState } from 'react';
import type { TableModel } from './useTableModel.ts';

type Settings = Pick<TableModel<object>['state'], 'globalFilter' | 'columnFilters' | 'sorting' | 'columnVisibility'>;

const Kept = createContext<Map<string, Settings> | null>(null);

/** Keeps how the tables within are set, which make room for a placeholder while another period loads. */
export function KeptTables({ children }: { children: ReactNode }) {
  const [kept] = useState(() => new Map<string, Settings>());
  return <Kept value={kept}>{children}</Kept>;
}

/** For details, which are of one row alone: their tables begin anew. */
export function FreshTables({ children }: { children: ReactNode }) {
  return <Kept value={null}>{children}</Kept>;
}

/** How the table of this name was set when it was last there. Without a name nothing is kept. */
export function useKeptSettings(name = ''): [Settings | undefined, (settings: Settings) => void] {
  const kept = useContext(Kept);
  const [settings] = useState(() => kept?.get(name));
  const keep = (now: Settings) => {
    if (name) kept?.set(name, now);
  };
  return [settings, keep];
}
