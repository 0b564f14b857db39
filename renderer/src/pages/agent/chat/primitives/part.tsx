import { type ComponentProps, createElement, type JSX, type ReactElement } from 'react';
import { cn } from '#page/components/classNames.ts';

type PartTag = 'div' | 'span' | 'p' | 'h3' | 'pre';

/** A component over one element that adds a name and a look. What the caller passes wins. */
export function part<Tag extends PartTag>(
  tag: Tag,
  slot: string,
  look: string,
  fixed?: JSX.IntrinsicElements[Tag],
): (props: ComponentProps<Tag>) => ReactElement {
  return function Part({ className, ...props }) {
    return createElement(tag, { 'data-slot': slot, ...fixed, ...props, className: cn(look, className) });
  };
}
