import type { KeyboardEvent } from 'react';
import { useTranslation } from 'react-i18next';
import { moveWithArrows, PickerRow, SearchField } from '#page/components/pickerParts.tsx';

interface ModelSearchProps {
  search: string;
  onSearch: (search: string) => void;
  /** Every id that is known. */
  catalogue: readonly string[];
  isChosen: (id: string) => boolean;
  labelOf: (id: string) => string;
  onAdd: (id: string) => void;
}

/** Finds a further model, or takes an id that nobody listed. */
export function ModelSearch({ search, onSearch, catalogue, isChosen, labelOf, onAdd }: ModelSearchProps) {
  const { t } = useTranslation('agent');
  const text = search.trim();
  const shown = catalogue.filter(id => !isChosen(id) && id.toLowerCase().includes(text.toLowerCase()));
  const isNew = text !== '' && !catalogue.includes(text);

  const addTyped = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' || event.nativeEvent.isComposing) return;
    // The form around it would be sent.
    event.preventDefault();
    const id = shown.includes(text) ? text : (shown[0] ?? (isNew ? text : undefined));
    if (text && id) onAdd(id);
  };
  return (
    // oxlint-disable-next-line jsx-a11y/no-static-element-interactions -- the arrow keys only move between the rows
    <search className="block rounded-card border border-border" onKeyDown={moveWithArrows}>
      <SearchField
        // oxlint-disable-next-line jsx-a11y/no-autofocus -- it was opened to type into
        autoFocus
        placeholder={t('models.search')}
        value={search}
        onChange={event => onSearch(event.target.value)}
        onKeyDown={addTyped}
      />
      {(shown.length > 0 || isNew) && (
        <div className="max-h-44 overflow-y-auto border-t border-rule p-1">
          {shown.map(id => (
            <PickerRow key={id} onClick={() => onAdd(id)}>
              <span className="min-w-0 truncate">{labelOf(id)}</span>
              {labelOf(id) !== id && (
                <span className="ml-auto min-w-0 truncate font-mono text-[11px] text-muted-foreground">{id}</span>
              )}
            </PickerRow>
          ))}
          {isNew && <PickerRow onClick={() => onAdd(text)}>{t('models.useCustom', { q: text })}</PickerRow>}
        </div>
      )}
    </search>
  );
}
