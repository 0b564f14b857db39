/*
 * Edits a list of name and value pairs that the parent owns. Each keystroke, removal or added row
 * goes out through `onChange` as a new array, and the inputs show the change only once the parent
 * passes it back as `rows`. Blank and repeated names are let through.
 */
import { X } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { Button } from '#page/components/Button.tsx';
import { IconButton } from '#page/components/IconButton.tsx';
import { Input } from '#page/components/Input.tsx';
import type { KVRow } from './toolServerDraft.ts';

interface KVEditorProps {
  rows: readonly KVRow[];
  onChange: (rows: KVRow[]) => void;
}

/** Names and their values, which may be secrets. */
export function KVEditor({ rows, onChange }: KVEditorProps) {
  const { t } = useTranslation('agent');
  // Rows are matched by place, because names may be empty or repeated while they are typed. With
  // rows A and B, `change(1, { v: 'x' })` keeps A as the same object and copies B with its new
  // value.
  const change = (place: number, part: Partial<KVRow>) =>
    onChange(rows.map((row, index) => (index === place ? { ...row, ...part } : row)));
  return (
    <div className="flex flex-col items-start gap-2">
      {rows.map(({ k, v }, place) => (
        // Rows have nothing of their own but their place.
        <div key={place} className="flex w-full items-center gap-2">
          <Input
            aria-label="KEY"
            placeholder="KEY"
            className="w-1/3 font-mono text-caption"
            value={k}
            onChange={event => change(place, { k: event.target.value })}
          />
          <Input
            aria-label={`${k || 'KEY'}: value`}
            type="password"
            autoComplete="off"
            placeholder="value"
            className="flex-1"
            value={v}
            onChange={event => change(place, { v: event.target.value })}
          />
          <IconButton
            label={t('cap.deleteRow')}
            onClick={() => onChange(rows.filter((_row, index) => index !== place))}
          >
            <X aria-hidden />
          </IconButton>
        </div>
      ))}
      <Button size="sm" variant="outline" onClick={() => onChange([...rows, { k: '', v: '' }])}>
        {t('cap.addRow')}
      </Button>
    </div>
  );
}
