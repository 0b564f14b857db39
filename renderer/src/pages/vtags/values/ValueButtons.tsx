import { useState } from 'react';
import type { VTagValue } from '#page/api/VtService.ts';
import { BareButton } from '#page/components/BareButton.tsx';
import { Button } from '#page/components/Button.tsx';
import { moveWithArrows, PickerList, PickerRow } from '#page/components/pickerParts.tsx';
import { Popover, PopoverContent, PopoverTrigger } from '#page/components/Popover.tsx';
import { ValuePill } from './marks.tsx';

/** So many stand side by side: a key can have thousands of values. */
const SHOWN = 40;

interface ValueButtonsProps {
  values: readonly VTagValue[];
  disabled?: boolean;
  onChoose: (valueId: string) => void;
}

/** A button for each value of a key; where they are many, the rest is a list. */
export function ValueButtons({ values, disabled = false, onChoose }: ValueButtonsProps) {
  const [open, setOpen] = useState(false);
  const more = values.length - SHOWN;
  return (
    <>
      {values.slice(0, SHOWN).map(({ id }) => (
        <ValueButton key={id} values={values} valueId={id} disabled={disabled} onChoose={onChoose} />
      ))}
      {more > 0 && (
        <Popover open={open} onOpenChange={setOpen}>
          <PopoverTrigger asChild disabled={disabled}>
            <Button variant="ghost" size="sm" className="tnum h-7 px-2">{`+${more}`}</Button>
          </PopoverTrigger>
          <PopoverContent className="flex w-60 flex-col p-1" onKeyDown={moveWithArrows}>
            <PickerList items={values.slice(SHOWN)} rowHeight={32} className="max-h-80 min-h-0 p-0">
              {({ id }) => (
                <PickerRow
                  key={id}
                  onClick={() => {
                    setOpen(false);
                    onChoose(id);
                  }}
                >
                  <ValuePill values={values} valueId={id} />
                </PickerRow>
              )}
            </PickerList>
          </PopoverContent>
        </Popover>
      )}
    </>
  );
}

/** Without an id, for no value. */
export function ValueButton({ values, valueId, disabled, onChoose }: ValueButtonsProps & { valueId: string }) {
  return (
    <BareButton
      disabled={disabled}
      className="flex rounded-full py-1 hover:brightness-115 disabled:opacity-50"
      onClick={() => onChoose(valueId)}
    >
      <ValuePill values={values} valueId={valueId} />
    </BareButton>
  );
}
