import type { ComponentProps } from 'react';
import { cn } from './classNames.ts';
import { fieldLook } from './Input.tsx';

export function Textarea({ className, ...props }: ComponentProps<'textarea'>) {
  return <textarea className={cn(fieldLook, 'min-h-20 py-2', className)} {...props} />;
}
