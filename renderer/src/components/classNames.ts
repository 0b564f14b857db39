import { type ClassValue, clsx } from 'clsx';
import { extendTailwindMerge } from 'tailwind-merge';

// The theme's own names: without them "text-body" would count as a colour and drop "text-muted-foreground".
const merge = extendTailwindMerge({
  extend: {
    theme: {
      text: ['caption', 'body', 'title', 'headline'],
      radius: ['control', 'card', 'dialog'],
      shadow: ['float'],
    },
  },
});

/** Joins class names; of two that set the same thing, the later one wins. */
export function cn(...classes: ClassValue[]): string {
  return merge(clsx(classes));
}
