import { ChevronRight } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '#page/components/Button.tsx';
import { CopyMark } from '#page/components/CopyMark.tsx';
import { cn } from '#page/components/classNames.ts';

interface PolicyBlockProps {
  heading: ReactNode;
  policy: string;
  open: boolean;
  onToggle: () => void;
  copied: boolean;
  onCopy: (policy: string) => void;
}

/** An access policy that unfolds under its heading, and can be copied without that. */
export function PolicyBlock({ heading, policy, open, onToggle, copied, onCopy }: PolicyBlockProps) {
  const { t } = useTranslation('bills');
  return (
    <div className="shrink-0 overflow-hidden rounded-card border border-border">
      <div className="flex items-center gap-2 pr-1.5">
        <button
          type="button"
          aria-expanded={open}
          className="flex min-h-10 min-w-0 flex-1 items-center gap-2 px-3 py-1.5 text-left hover:bg-accent/55 focus-visible:-outline-offset-2"
          onClick={onToggle}
        >
          <ChevronRight
            aria-hidden
            className={cn(
              'size-4 shrink-0 text-muted-foreground transition-transform duration-150',
              open && 'rotate-90',
            )}
          />
          {heading}
        </button>
        <Button variant="ghost" size="sm" onClick={() => onCopy(policy)}>
          <CopyMark copied={copied} />
          {t(copied ? 'billExport.copied' : 'billExport.copy')}
        </Button>
      </div>
      {open && (
        <pre className="max-h-60 overflow-auto border-t border-rule bg-foreground/4 px-3 py-2.5 font-mono text-caption select-text">
          {policy}
        </pre>
      )}
    </div>
  );
}
