/*
 * Filters the catalogue by the typed text and offers the text itself as an id when it isn't
 * listed. One row at most is marked, as the one Enter takes. The search text belongs to the
 * caller, and so does the list of chosen models.
 */
import { useTranslation } from 'react-i18next';
import { moveWithArrows, PickerRow, SearchField, takesMarked } from '#page/components/pickerParts.tsx';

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
  // Matches the id, not the label, and ignores case. Chosen models are left out.
  const shown = catalogue.filter(id => !isChosen(id) && id.toLowerCase().includes(text.toLowerCase()));
  // This comparison does heed case: "GPT-5.1" finds "gpt-5.1" and is offered as a custom id too.
  const isNew = text !== '' && !catalogue.includes(text);
  // Unlisted text marks the first match, or itself if there is none: "sonn" marks
  // "claude-sonnet-4". Listed text marks exactly that id, so a chosen one, having no row, leaves
  // nothing marked.
  const marked = text && (isNew ? (shown[0] ?? text) : text);
  return (
    // oxlint-disable-next-line jsx-a11y/no-static-element-interactions -- the arrow keys only move between the rows
    <search className="block rounded-card border border-border" onKeyDown={moveWithArrows}>
      <SearchField
        {...takesMarked}
        // oxlint-disable-next-line jsx-a11y/no-autofocus -- it was opened to type into
        autoFocus
        placeholder={t('models.search')}
        value={search}
        onChange={event => onSearch(event.target.value)}
      />
      {(shown.length > 0 || isNew) && (
        <div className="max-h-44 overflow-y-auto border-t border-rule p-1">
          {shown.map(id => (
            <PickerRow key={id} marked={id === marked} onClick={() => onAdd(id)}>
              <span className="min-w-0 truncate">{labelOf(id)}</span>
              {labelOf(id) !== id && (
                <span className="ml-auto min-w-0 truncate font-mono text-[11px] text-muted-foreground">{id}</span>
              )}
            </PickerRow>
          ))}
          {isNew && (
            <PickerRow marked={text === marked} onClick={() => onAdd(text)}>
              {t('models.useCustom', { q: text })}
            </PickerRow>
          )}
        </div>
      )}
    </search>
  );
}
