import { Check, Copy } from 'lucide-react';
import { cn } from './classNames.ts';

/** The icon of a button that copies; a check mark for as long as `useCopy` says that it worked. */
export function CopyMark({ copied, className }: { copied: boolean; className?: string }) {
  const Icon = copied ? Check : Copy;
  return <Icon aria-hidden className={cn(className, copied && 'text-success')} />;
}
