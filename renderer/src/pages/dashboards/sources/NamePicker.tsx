import { useEffect } from 'react';
import type { AsyncData } from '#page/api/useAsyncData.ts';
import { SearchableSelect } from '#page/components/SearchableSelect.tsx';
import { PickerField } from './PickerField.tsx';

interface NamePickerProps {
  label: string;
  placeholder: string;
  /** Stands in the picker's place while something else must be chosen first. */
  hint: string | undefined;
  read: Omit<AsyncData<string[]>, 'reload'>;
  value: string | undefined;
  onChange: (name: string) => void;
}

/** One out of a list of names: the first, until another is chosen or where the list doesn't have it. */
export function NamePicker({ label, placeholder, hint, read, value, onChange }: NamePickerProps) {
  const names = hint ? [] : (read.data ?? []);
  const [first] = names;
  // What is chosen is shown before the list has come, and also when it can't be read.
  const offered = first === undefined && value ? [value] : names;
  // After every render: two pickers that choose at once write over each other.
  useEffect(() => {
    if (first !== undefined && !names.includes(value ?? '')) onChange(first);
  });
  return (
    <PickerField label={label} reads={[read]}>
      {hint ? (
        <p className="py-2 text-caption text-muted-foreground">{hint}</p>
      ) : (
        <SearchableSelect
          ariaLabel={label}
          value={value}
          options={offered.map(name => ({ value: name, label: name, searchText: name.toLowerCase() }))}
          placeholder={placeholder}
          onChange={onChange}
        />
      )}
    </PickerField>
  );
}
