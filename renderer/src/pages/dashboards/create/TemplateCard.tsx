import type { ReactNode } from 'react';
import { cn } from '#page/components/classNames.ts';

interface TemplateCardProps {
  preview: ReactNode;
  /** The colour variable of the glow behind the drawing. */
  glow: string;
  title: string;
  onClick: () => void;
  className?: string;
}

export function TemplateCard({ preview, glow, title, onClick, className }: TemplateCardProps) {
  return (
    <button
      type="button"
      onClick={onClick}
      className={cn(
        'group/card flex flex-col overflow-hidden rounded-card border border-border bg-card text-left',
        'transition-[translate,border-color] duration-150 hover:-translate-y-0.5 hover:border-muted-foreground/40 motion-reduce:transition-none',
        className,
      )}
    >
      <span className="relative flex h-24 items-center justify-center overflow-hidden border-b border-rule">
        <span
          aria-hidden
          className="absolute size-32 rounded-full opacity-15 blur-2xl transition-opacity duration-150 group-hover/card:opacity-30"
          style={{ background: `rgb(var(${glow}))` }}
        />
        {preview}
      </span>
      <span className="block px-3.5 py-2.5 font-medium">{title}</span>
    </button>
  );
}
