/*
 * Edits a list of model ids and names that the parent owns. Adding, changing and removing each
 * build a new array and pass it to `onChange`; the rows on screen change only when the parent
 * hands that array back.
 */
import { Plus, X } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { ModelOption } from '#bridge/agent.ts';
import { Button } from '#page/components/Button.tsx';
import { IconButton } from '#page/components/IconButton.tsx';
import { Input } from '#page/components/Input.tsx';

interface ClaudeModelRowsProps {
  /**
   * Shown as given: a row may be empty or repeat another, because nothing is trimmed or checked
   * here.
   */
  rows: readonly ModelOption[];
  onChange: (rows: ModelOption[]) => void;
  /**
   * Holds back the add button only; rows that are already shown stay editable.
   */
  disabled: boolean;
}

/** The list of models that the user adds by hand. */
export function ClaudeModelRows({ rows, onChange, disabled }: ClaudeModelRowsProps) {
  const { t } = useTranslation('agent');
  // Copies the array and the one row at `place`, so the parent's objects are never mutated. With
  // rows `a` and `b`, `change(1, { label: 'C' })` keeps the first object and gives the second the
  // label `C` with its id `b` intact.
  const change = (place: number, part: Partial<ModelOption>) =>
    onChange(rows.map((row, index) => (index === place ? { ...row, ...part } : row)));
  // Both labels serve twice: as the column heading and as the accessible name of each input below
  // it, which the heading is not tied to.
  const idLabel = t('provider.claudeModelId');
  const nameLabel = t('provider.claudeModelLabel');
  return (
    <section className="rounded-card border border-border p-3">
      <div className="flex items-center justify-between gap-3">
        <div className="min-w-0">
          <h3 className="font-medium">{t('provider.claudeCustomModels')}</h3>
          <p className="text-caption text-muted-foreground">{t('provider.claudeCustomModelsDesc')}</p>
        </div>
        <Button
          size="sm"
          variant="outline"
          disabled={disabled}
          onClick={() => onChange([...rows, { id: '', label: '' }])}
        >
          <Plus aria-hidden />
          {t('provider.claudeModelAdd')}
        </Button>
      </div>
      {rows.length === 0 ? (
        <p className="mt-3 text-muted-foreground">{t('provider.claudeCustomModelsEmpty')}</p>
      ) : (
        <div className="mt-3 grid grid-cols-[1fr_1fr_28px] items-center gap-2">
          <span className="text-caption text-muted-foreground">{idLabel}</span>
          <span className="col-span-2 text-caption text-muted-foreground">{nameLabel}</span>
          {rows.map((row, place) => (
            // Rows have nothing of their own but their place.
            <div key={place} className="contents">
              <Input
                aria-label={idLabel}
                placeholder="claude-opus-5"
                value={row.id}
                onChange={event => change(place, { id: event.target.value })}
              />
              <Input
                aria-label={nameLabel}
                placeholder="Opus 5"
                value={row.label}
                onChange={event => change(place, { label: event.target.value })}
              />
              <IconButton
                label={t('provider.cancel')}
                onClick={() => onChange(rows.filter((_row, index) => index !== place))}
              >
                <X aria-hidden />
              </IconButton>
            </div>
          ))}
        </div>
      )}
    </section>
  );
}
