import type { ReactNode } from 'react';

/** An entry of a target picker: its mark, its name and its id. */
export const targetOption = (id: string, name: string, mark: ReactNode) => ({
  value: id,
  searchText: `${name} ${id}`.toLowerCase(),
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
