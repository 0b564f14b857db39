import { ArrowRight, CloudOff } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { cn } from '#page/components/classNames.ts';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { ScopeAvatar } from '#page/components/ScopeAvatar.tsx';
import { providerName } from '#page/config/providers.ts';
import type { HomeTodo } from './HomeTodo.ts';

interface TodoRowProps {
  todo: HomeTodo;
  onOpen: () => void;
  onAsk: () => void;
}

/** Opens the page where the matter is dealt with, or has the agent asked about it. */
export function TodoRow({ todo, onOpen, onAsk }: TodoRowProps) {
  const { t } = useTranslation('home');
  const about = todo.account
    ? `${providerName(todo.account)} · ${t('accounts.title')} ${todo.accountName} · ${todo.desc}`
    : todo.desc;
  return (
    <div className="group relative flex items-center border-b border-rule last:border-b-0 hover:bg-accent">
      <button
        type="button"
        onClick={onOpen}
        className="flex min-w-0 flex-1 items-center gap-3 px-4 py-2.5 text-left -outline-offset-2"
      >
        {todo.kind === 'allocation' ? (
          <ScopeAvatar name={todo.title} size="md" />
        ) : (
          <span className="flex size-7 shrink-0 items-center justify-center rounded-control bg-destructive/12 text-destructive">
            <CloudOff aria-hidden className="size-4" />
          </span>
        )}
        <span className="min-w-0 flex-1">
          <span title={todo.title} className="block truncate font-medium">
            {todo.title}
          </span>
          <span title={about} className="flex items-center gap-1.5 text-caption text-muted-foreground">
            {todo.account && <ProviderLogo type={todo.account} size="xs" className="size-3.5 rounded-[3px]" />}
            <span className="truncate">{about}</span>
          </span>
        </span>
        <span className="flex shrink-0 items-center gap-3 group-focus-within:invisible group-hover:invisible">
          {todo.status && (
            <span className="tnum rounded-full bg-foreground/6 px-2 text-[11px] leading-[18px] font-medium">
              {todo.status}
            </span>
          )}
          <ArrowRight aria-hidden className="size-4 text-muted-foreground" />
        </span>
      </button>
      <button
        type="button"
        onClick={onAsk}
        className={cn(
          'absolute right-4 h-7 rounded-control bg-brand px-2.5 text-caption font-medium text-brand-foreground',
          'opacity-0 transition-opacity duration-150 group-focus-within:opacity-100 group-hover:opacity-100',
        )}
      >
        {t('todo.ask')}
      </button>
    </div>
  );
}
