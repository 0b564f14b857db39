import type { LucideIcon } from 'lucide-react';

/** The name of a tab with a small picture of what it holds. */
export function TabLabel({ icon: Icon, text }: { icon: LucideIcon; text: string }) {
  return (
    <span className="flex items-center gap-1.5">
      <Icon aria-hidden className="size-3.5" />
      {text}
    </span>
  );
}
