/*
 * Draws a search input with a popover of suggestions below it; the text, the suggestions and the
 * open flag all belong to the parent. Focusing, clicking or typing in the input asks the parent to
 * open the popover, and so does ArrowDown while it is closed. The focus stays in the input when
 * the popover appears, so that typing goes on, and the arrow keys carry it by hand: ArrowDown
 * enters the first row, and ArrowUp on that row returns to the input.
 */
import { Search } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, useEffect, useRef } from 'react';
import { Input } from '#page/components/Input.tsx';
import { PickerList, moveWithArrows, pickerPanel, PickerRow } from '#page/components/pickerParts.tsx';
import { Popover, PopoverAnchor, PopoverContent } from '#page/components/Popover.tsx';

/**
 * An entry without onChoose is drawn as a plain line of text and can not be picked.
 */
export interface Suggestion {
  id: string;
  content: ReactNode;
  /** Headings and notices have none. */
  onChoose?: () => void;
}

interface SuggestFieldProps {
  value: string;
  onChange: (value: string) => void;
  placeholder: string;
  suggestions: readonly Suggestion[];
  /**
   * The popover also needs at least one suggestion, so the parent may leave this true while
   * nothing fits the text.
   */
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** Takes the focus when it appears. */
  focused?: boolean;
}

/** A text field for a person's name or address that offers what fits the text. */
export function SuggestField({
  value,
  onChange,
  placeholder,
  suggestions,
  open,
  onOpenChange,
  focused = false,
}: SuggestFieldProps) {
  const field = useRef<HTMLInputElement>(null);
  const menu = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (focused) field.current?.focus();
  }, [focused]);
  // Read from the DOM at each call, since the rows change with the text; without a mounted popover
  // the array is empty.
  const rows = () => [...(menu.current?.querySelectorAll<HTMLElement>('[data-picker-row]') ?? [])];
  const enterMenu = (event: KeyboardEvent) => {
    // While an input method is composing, ArrowDown belongs to its list of candidates and must not
    // move the focus.
    if (event.key !== 'ArrowDown' || event.nativeEvent.isComposing) return;
    event.preventDefault();
    if (open) rows()[0]?.focus();
    else onOpenChange(true);
  };
  const moveInMenu = (event: KeyboardEvent<HTMLElement>) => {
    // Only the first row leads back to the input; all other keys and rows are left to
    // moveWithArrows.
    if (event.key === 'ArrowUp' && event.target === rows()[0]) field.current?.focus();
    else moveWithArrows(event);
  };
  return (
    <Popover open={open && suggestions.length > 0} onOpenChange={onOpenChange}>
      <PopoverAnchor asChild>
        <div className="relative">
          <Search
            aria-hidden
            className="pointer-events-none absolute top-1/2 left-3 size-4 -translate-y-1/2 text-muted-foreground"
          />
          <Input
            ref={field}
            value={value}
            aria-label={placeholder}
            placeholder={placeholder}
            autoComplete="off"
            className="pl-9"
            onFocus={() => onOpenChange(true)}
            onClick={() => onOpenChange(true)}
            onKeyDown={enterMenu}
            onChange={event => {
              onChange(event.target.value);
              onOpenChange(true);
            }}
          />
        </div>
      </PopoverAnchor>
      <PopoverContent
        ref={menu}
        className={pickerPanel}
        onKeyDown={moveInMenu}
        // The user goes on typing.
        onOpenAutoFocus={event => event.preventDefault()}
        onMouseDown={event => event.preventDefault()}
        onInteractOutside={event => event.target === field.current && event.preventDefault()}
      >
        <PickerList items={suggestions} rowHeight={44} className="max-h-80">
          {({ id, content, onChoose }) =>
            onChoose ? (
              <PickerRow
                key={id}
                className="min-h-11"
                onClick={() => {
                  // The popover is closed before the choice is passed on, so an onChoose that
                  // opens it again has the last word.
                  onOpenChange(false);
                  onChoose();
                }}
              >
                {content}
              </PickerRow>
            ) : (
              <div key={id} className="flex min-h-8 items-center gap-2 px-2 text-caption text-muted-foreground">
                {content}
              </div>
            )
          }
        </PickerList>
      </PopoverContent>
    </Popover>
  );
}
