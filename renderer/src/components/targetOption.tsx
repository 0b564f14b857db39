import type { ReactNode } from 'react';
import type { SearchableSelectOption } from './SearchableSelect.tsx';

/** An entry of a target picker: its mark, its name and its id. `alsoFound`: what else finds it. */
export const targetOption = (id: string, name: string, mark: ReactNode, alsoFound = ''): SearchableSelectOption => ({
  value: id,
  searchText: `${name} ${id} ${alsoFound}`.toLowerCase(),
  label: (
    <span className="flex min-w-0 items-center gap-2.5">
      {mark}
      <span className="min-w-0 leading-[18px]">
        <span className="block truncate">{name || id}</span>
        <span className="block truncate text-caption text-muted-foreground">{id}</span>
      </span>
    </span>
  ),
});
