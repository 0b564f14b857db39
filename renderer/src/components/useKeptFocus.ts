import { type ComponentProps, type FocusEvent, type KeyboardEvent, type SyntheticEvent, useState } from 'react';

const refuse = (event: SyntheticEvent) => event.preventDefault();

/** Tab and Escape lead away, and what is pressed with a modifier belongs to the window. */
function refuseKeys(event: KeyboardEvent) {
  const leaves = event.key === 'Tab' || event.key === 'Escape';
  if (!leaves && !event.ctrlKey && !event.metaKey && !event.altKey) event.preventDefault();
}

const refusal = {
  disabled: false,
  'aria-disabled': true,
  onClick: refuse,
  onPointerDown: refuse,
  onKeyDown: refuseKeys,
} as const;

/** A dialog, menu or list that has opened over a button gives the focus back to it. */
function isAway({ currentTarget, relatedTarget }: FocusEvent): boolean {
  const layer = relatedTarget?.closest('[role$=dialog], [role=menu], [role=listbox]');
  return layer ? !layer.contains(currentTarget) : false;
}

/**
 * The properties of a button that may become disabled under the focus, as while it works or on the last page. A browser
 * takes the focus from a disabled control, and the keyboard starts again at the top: so it only refuses until it is left.
 */
export function useKeptFocus<Props extends ComponentProps<'button'>>(props: Props): Props {
  const [focused, setFocused] = useState(false);
  return {
    ...props,
    ...(props.disabled && focused && refusal),
    onFocus: (event: FocusEvent<HTMLButtonElement>) => {
      setFocused(true);
      props.onFocus?.(event);
    },
    onBlur: (event: FocusEvent<HTMLButtonElement>) => {
      // Another window in front doesn't move the focus in this one.
      setFocused(document.activeElement === event.currentTarget || isAway(event));
      props.onBlur?.(event);
    },
  };
}
