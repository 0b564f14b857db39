import { useEffect, useState } from 'react';
import type { AsyncData } from '#page/api/useAsyncData.ts';
import { SearchableSelect } from '#page/components/SearchableSelect.tsx';
import { PickerField } from '#page/components/PickerField.tsx';

interface NamePickerProps {
  label: string;
  placeholder: string;
  /** Stands in the picker's place while something else must be chosen first. */
  hint: string | undefined;
  read: Omit<AsyncData<string[]>, 'reload'>;
  /** What the names belong to. */
  owner: string;
  value: string | undefined;
  onChange: (name: string) => void;
}

/**
 * One out of a list of names: the first, until another is chosen. What is stored stays, also where the days that are shown
 * have nothing of it; only another owner replaces what it doesn't have.
 */
export function NamePicker({ label, placeholder, hint, read, owner, value, onChange }: NamePickerProps) {
  const names = hint ? [] : (read.data ?? []);
  const [stored] = useState({ owner, value });
  const kept = stored.owner === owner && stored.value ? [stored.value] : [];
  const choices = [...new Set([...kept, ...names])];
  // What is chosen is shown before the list has come, and also when it can't be read.
  const offered = names.length === 0 && value ? [value] : choices;
  // After every render: two pickers that choose at once write over each other.
  useEffect(() => {
    if (names.length > 0 && !choices.includes(value ?? '')) onChange(names[0]!);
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
