import { Check } from 'lucide-react';
import type { ReactNode } from 'react';
import { cn } from '#page/components/classNames.ts';

interface ChoiceCardProps {
  chosen: boolean;
  onChoose: () => void;
  className?: string;
  children: ReactNode;
}

/** One of a few choices that are better seen than listed. */
export function ChoiceCard({ chosen, onChoose, className, children }: ChoiceCardProps) {
  return (
    <button
      type="button"
      aria-pressed={chosen}
      className={cn(
        'rounded-card border text-left transition-colors duration-120',
        chosen ? 'border-brand bg-brand/8' : 'border-border hover:bg-accent/50',
        className,
      )}
      onClick={onChoose}
    >
      {children}
    </button>
  );
}

export function ChosenMark() {
  return <Check aria-hidden className="size-4 shrink-0 text-brand" />;
}

export const CHOICE_GRID = 'grid gap-3 min-[420px]:grid-cols-2';
