import { Check, ChevronDown } from 'lucide-react';
import { useState } from 'react';
import type { VTagKey } from '#page/api/VtService.ts';
import { moveWithArrows, PickerList, PickerRow } from '#page/components/pickerParts.tsx';
import { Popover, PopoverContent, PopoverTrigger } from '#page/components/Popover.tsx';
import { Spinner } from '#page/components/Spinner.tsx';
import { AddValueInput } from './AddValueInput.tsx';
import { ValuePill } from './marks.tsx';

interface ValuePickerProps {
  vTag: VTagKey;
  /** "" for none. */
  valueId: string;
  onChange: (valueId: string) => void;
  /** The choice is being saved. */
  saving: boolean;
  /** Nothing can be chosen for the moment. */
  waiting: boolean;
  disabled: boolean;
}

/** The value of one unit, and the choice of another. */
export function ValuePicker({ vTag, valueId, onChange, saving, waiting, disabled }: ValuePickerProps) {
  const [open, setOpen] = useState(false);
  const values = vTag.values ?? [];
  if (disabled) {
    return (
      <span className="flex px-2">
        <ValuePill values={values} valueId={valueId} />
      </span>
    );
  }
  // The button stays while it can't be used, since the keyboard would lose its place with it.
  const held = saving || waiting;
  if (held && open) setOpen(false);
  const choose = (id: string) => {
    setOpen(false);
    onChange(id);
  };
  return (
    <Popover open={open} onOpenChange={setOpen}>
      <PopoverTrigger asChild disabled={held}>
        <button type="button" className="flex rounded-full px-2 py-1">
          <ValuePill values={values} valueId={valueId}>
            {saving ? <Spinner className="size-3" /> : <ChevronDown aria-hidden className="size-3 shrink-0" />}
          </ValuePill>
        </button>
      </PopoverTrigger>
      <PopoverContent
        className="flex w-60 flex-col p-1"
        // In the field for a new value Escape closes only that.
        onEscapeKeyDown={event => event.target instanceof HTMLInputElement && event.preventDefault()}
        onKeyDown={moveWithArrows}
      >
        <ValueChoice vTag={vTag} valueId={valueId} onChoose={choose} />
      </PopoverContent>
    </Popover>
  );
}

interface ValueChoiceProps {
  vTag: VTagKey;
  valueId: string;
  onChoose: (valueId: string) => void;
}

/** It lives while the choice is open: a key can have thousands of values. */
function ValueChoice({ vTag, valueId, onChoose }: ValueChoiceProps) {
  const values = vTag.values ?? [];
  return (
    <>
      <PickerList items={[...values.map(({ id }) => id), '']} rowHeight={32} className="max-h-80 min-h-0 p-0">
        {id => (
          <PickerRow key={id} aria-pressed={id === valueId} className="justify-between" onClick={() => onChoose(id)}>
            <ValuePill values={values} valueId={id} />
            {id === valueId && <Check aria-hidden className="size-4 shrink-0" />}
          </PickerRow>
        )}
      </PickerList>
      <div className="mt-1 border-t border-rule pt-1">
        <AddValueInput vTag={vTag} onCreated={onChoose} />
      </div>
    </>
  );
}
