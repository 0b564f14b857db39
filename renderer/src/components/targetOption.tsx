import type { ReactNode } from 'react';
import type { SearchableSelectOption } from './SearchableSelect.tsx';
import { Identity } from './Identity.tsx';

/** An entry of a target picker: its mark, its name and its id. `alsoFound`: what else finds it. */
export const targetOption = (id: string, name: string, mark: ReactNode, alsoFound = ''): SearchableSelectOption => ({
  value: id,
  searchText: `${name} ${id} ${alsoFound}`.toLowerCase(),
  label: <Identity mark={mark} name={name} id={id} className="font-normal" />,
});
