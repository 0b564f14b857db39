import type { ComponentProps } from 'react';
import { useKeptFocus } from './useKeptFocus.ts';

/** A button without a look, for one that can't be used for a moment. */
export function BareButton(props: ComponentProps<'button'>) {
  return <button type="button" {...useKeptFocus(props)} />;
}
