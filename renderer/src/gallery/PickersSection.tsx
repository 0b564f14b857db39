/*
 * Shows the pickers for accounts, services, months and days with filled, empty and disabled
 * values. Sample data is built once when the module loads, and the component holds the current
 * choices. Several controls deliberately share one setter, so a choice in one specimen can change
 * another. Those given a constant value keep showing it whatever is picked.
 */
import { useState } from 'react';
import { AccountMultiSelect } from '../components/AccountMultiSelect.tsx';
import { DayPicker } from '../components/DayPicker.tsx';
import { FacetedFilter } from '../components/FacetedFilter.tsx';
import { MonthPicker } from '../components/MonthPicker.tsx';
import { MonthRangePicker } from '../components/MonthRangePicker.tsx';
import { MultiSelect } from '../components/MultiSelect.tsx';
import { ProviderLogo } from '../components/ProviderLogo.tsx';
import { SearchableSelect } from '../components/SearchableSelect.tsx';
import { accounts } from './sampleData.ts';
import { Specimen, Specimens } from './Specimen.tsx';

/**
 * Built at module level, so the arrays keep their identity across renders and the 4,000 accounts
 * are not generated again on each state change.
 */
const fewAccounts = accounts(40);
const manyAccounts = accounts(4000);
/**
 * The label is an element and not a string, so searchText carries the plain text beside it. It
 * holds the name and the id in lower case: the name 'Shop' with the id '42' gives 'shop 42',
 * although the label shows only the logo and the name.
 */
const accountOptions = manyAccounts.map(({ id, name, type }) => ({
  value: id,
  searchText: `${name} ${id}`.toLowerCase(),
  label: (
    <span className="flex min-w-0 items-center gap-2">
      <ProviderLogo type={type} size="xs" />
      <span className="truncate">{name}</span>
    </span>
  ),
}));
const services = [
  'Elastic Compute',
  'Relational Database',
  'Object Storage',
  'Log Service',
  'Redis',
  'NAT Gateway',
  'CDN',
];
const serviceOptions = services.map(value => ({ value, label: value }));
/**
 * Counts fall by 21 per service, from 148 for the first to 22 for the seventh. An eighth service
 * would get 1 and a ninth -20, so a longer list needs another step.
 */
const facets = services.map((text, index) => ({ value: text, label: text, text, count: 148 - index * 21 }));

export function PickersSection() {
  // The id comes from the short list while the options come from the long one. The initial choice
  // is found only if both lists contain that id.
  const [account, setAccount] = useState(fewAccounts[3]!.id);
  // Shared by both MultiSelects and the three filters. The first and third filters show constant
  // values but still write here, so a pick in them appears in the other controls.
  const [values, setValues] = useState<string[]>(['Redis']);
  // The first six ids of the short list are preselected. The picker with no selection writes here
  // too, so using it changes the other two.
  const [ids, setIds] = useState<string[]>(fewAccounts.slice(0, 6).map(({ id }) => id));
  const [month, setMonth] = useState('2026-03');
  const [day, setDay] = useState('2026-02-05');
  // The tuple type is needed: without it the state would be inferred as string[], which does not
  // guarantee a start and an end.
  const [range, setRange] = useState<[string, string]>(['2025-11', '2026-04']);
  // The second row of date pickers gets '2026-3', which lacks the leading zero of the month state,
  // and empty values. Those pickers write to the same state as the first row, so a pick there
  // moves the filled ones.
  return (
    <Specimens>
      <Specimen name="SearchableSelect over 4,000 accounts; nothing chosen; disabled" className="grid grid-cols-3">
        <SearchableSelect value={account} onChange={setAccount} options={accountOptions} menuMinWidth={360} />
        <SearchableSelect value="" onChange={setAccount} options={accountOptions.slice(0, 3)} />
        <SearchableSelect value="" onChange={setAccount} options={[]} disabled />
      </Specimen>
      <Specimen name="MultiSelect; its inline form" className="grid grid-cols-2 items-start">
        <MultiSelect values={values} onChange={setValues} options={serviceOptions} ariaLabel="Services" />
        <MultiSelect
          variant="inline"
          values={values}
          onChange={setValues}
          options={serviceOptions}
          ariaLabel="Services"
        />
      </Specimen>
      <Specimen name="FacetedFilter: none, some, three or more">
        <FacetedFilter label="Service" values={[]} onChange={setValues} options={facets} />
        <FacetedFilter label="Service" values={values} onChange={setValues} options={facets} />
        <FacetedFilter label="Service" values={services.slice(0, 3)} onChange={setValues} options={facets} />
      </Specimen>
      <Specimen name="MonthPicker, DayPicker, MonthRangePicker" className="grid grid-cols-3">
        <MonthPicker value={month} onChange={setMonth} ariaLabel="Month" />
        <DayPicker value={day} onChange={setDay} ariaLabel="Day" />
        <MonthRangePicker
          startValue={range[0]}
          endValue={range[1]}
          onChange={(start, end) => setRange([start, end])}
          ariaLabel="Months"
        />
        <MonthPicker value="2026-3" onChange={setMonth} />
        <DayPicker value="" onChange={setDay} />
        <MonthRangePicker startValue="" endValue="" onChange={(start, end) => setRange([start, end])} />
      </Specimen>
      <Specimen name="AccountMultiSelect">
        <AccountMultiSelect className="w-full" accounts={fewAccounts} selectedIds={ids} onChange={setIds} />
        <AccountMultiSelect className="w-full" accounts={fewAccounts} selectedIds={[]} onChange={setIds} />
      </Specimen>
      <Specimen name="AccountMultiSelect, always open">
        <div className="h-80 w-full">
          <AccountMultiSelect alwaysOpen accounts={fewAccounts} selectedIds={ids} onChange={setIds} />
        </div>
      </Specimen>
    </Specimens>
  );
}
