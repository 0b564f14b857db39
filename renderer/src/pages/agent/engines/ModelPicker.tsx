import { ChevronDown } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { EngineInfo } from '#bridge/agent.ts';
import { Badge } from '#page/components/Badge.tsx';
import { Button } from '#page/components/Button.tsx';
import { cn } from '#page/components/classNames.ts';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuTrigger,
} from '#page/components/DropdownMenu.tsx';
import { SearchField } from '#page/components/pickerParts.tsx';
import { AiProviderLogo } from './AiProviderLogo.tsx';
import { labelFor } from './labelFor.ts';

/** Up to so many rows are found by eye. */
const FILTER_THRESHOLD = 12;

interface ModelPickerProps {
  engines: readonly EngineInfo[];
  engine: string;
  /** Empty: the engine's default. */
  model: string;
  /** A conversation stays with the engine that it began with. */
  engineLocked: boolean;
  onChange: (engine: string, model: string) => void;
}

/** An engine that is named like the search shows all its models, any other one those that match. */
function matching(engines: readonly EngineInfo[], search: string): readonly EngineInfo[] {
  const text = search.trim().toLowerCase();
  const has = (name: string) => name.toLowerCase().includes(text);
  if (!text) return engines;
  return engines.flatMap(engine => {
    if (has(engine.label)) return [engine];
    const models = engine.models.filter(({ id, label }) => has(label) || has(id));
    return models.length > 0 ? [{ ...engine, models }] : [];
  });
}

/** Chooses what a conversation runs on. */
export function ModelPicker({ engines, engine, model, engineLocked, onChange }: ModelPickerProps) {
  const { t } = useTranslation('agent');
  const [open, setOpen] = useState(false);
  const title = t('model.title');
  // Before they are known, none is missing.
  const current =
    engines.length > 0 && labelFor(engines, engine, model, t('model.unavailable'), t('model.defaultOption'));
  return (
    <DropdownMenu open={open} onOpenChange={setOpen}>
      <DropdownMenuTrigger asChild>
        <Button
          size="sm"
          variant="ghost"
          aria-label={title}
          title={title}
          className="min-w-0 shrink px-1.5 font-normal"
        >
          <AiProviderLogo logo={engines.find(({ id }) => id === engine)?.logo} className="size-[18px]" />
          {/* On the agent's page the icon is enough where the conversation is narrow. */}
          <span className="max-w-40 truncate @max-[760px]/chat:hidden">{current}</span>
          <ChevronDown aria-hidden className="size-3.5" />
        </Button>
      </DropdownMenuTrigger>
      <DropdownMenuContent
        side="top"
        align="end"
        sideOffset={8}
        className="flex max-h-[min(60vh,var(--radix-dropdown-menu-content-available-height))] w-72 flex-col overflow-hidden p-0"
      >
        <Choices
          engines={engines}
          engine={engine}
          model={model}
          engineLocked={engineLocked}
          onChange={(chosenEngine, chosenModel) => {
            setOpen(false);
            onChange(chosenEngine, chosenModel);
          }}
        />
      </DropdownMenuContent>
    </DropdownMenu>
  );
}

/** The list may be longer than the menu, whose height is known once it has its place. */
const showChosen = (list: HTMLElement | null) => {
  const frame = requestAnimationFrame(() =>
    list?.querySelector('[data-state=checked]')?.scrollIntoView?.({ block: 'center' }),
  );
  return () => cancelAnimationFrame(frame);
};

/** Lives as long as the menu is open, and the search with it. */
function Choices({ engines, engine, model, engineLocked, onChange }: ModelPickerProps) {
  const { t } = useTranslation('agent');
  const [search, setSearch] = useState('');
  const rows = engines.reduce((count, { models }) => count + 1 + models.length, 0);
  const shown = matching(engines, search);
  const isSelectable = ({ id, available }: EngineInfo) => available && (id === engine || !engineLocked);
  // What Enter takes while the user types.
  const marked = search.trim() ? shown.filter(isSelectable).flatMap(({ models }) => models)[0] : undefined;
  return (
    <>
      {rows > FILTER_THRESHOLD && (
        <div className="border-b border-rule">
          <SearchField
            // oxlint-disable-next-line jsx-a11y/no-autofocus -- the list was opened to find something in it
            autoFocus
            value={search}
            placeholder={t('model.search')}
            onChange={event => setSearch(event.target.value)}
            onKeyDown={event => {
              if (event.key === 'Escape') return;
              // The menu would jump to the entry that begins with the typed letter.
              event.stopPropagation();
              const first = event.currentTarget
                .closest('[role=menu]')
                ?.querySelector<HTMLElement>('[role=menuitemradio]:not([data-disabled])');
              if (event.key === 'Enter' && !event.nativeEvent.isComposing && search.trim()) first?.click();
              if (event.key !== 'ArrowDown') return;
              event.preventDefault();
              first?.focus();
            }}
          />
        </div>
      )}
      <div ref={showChosen} className="min-h-0 flex-1 overflow-y-auto p-1">
        {shown.length === 0 && <p className="px-2 py-4 text-center text-muted-foreground">{t('model.noMatch')}</p>}
        {shown.map(shownEngine => {
          const { id, label, logo, available, reason, models, defaultModel } = shownEngine;
          const isCurrent = id === engine;
          const selectable = isSelectable(shownEngine);
          // An engine without an entry of its own for "default" takes the one that it names so.
          const chosen = models.some(option => option.id === model) ? model : defaultModel;
          return (
            <DropdownMenuRadioGroup
              key={id}
              aria-label={label}
              // An engine that isn't in use has no marked model, not even its default with the empty id.
              value={isCurrent ? `model:${chosen}` : ''}
              onValueChange={value => onChange(id, value.slice('model:'.length))}
            >
              <div className="flex min-w-0 items-center gap-2 px-2 pt-2 pb-1 text-caption">
                <AiProviderLogo logo={logo} />
                <span className="min-w-0 flex-1 truncate font-medium text-muted-foreground">{label}</span>
                {!available && (
                  <Badge variant="outline" title={reason}>
                    {t('model.loggedOut')}
                  </Badge>
                )}
                {engineLocked && isCurrent && <Badge variant="secondary">{t('model.current')}</Badge>}
              </div>
              {models.map(option => (
                <DropdownMenuRadioItem
                  key={option.id}
                  value={`model:${option.id}`}
                  disabled={!selectable}
                  className={cn(option === marked && '[[role=menu]:has(input:focus)_&]:bg-accent')}
                >
                  <span className="min-w-0 wrap-anywhere">{option.id ? option.label : t('model.defaultOption')}</span>
                </DropdownMenuRadioItem>
              ))}
            </DropdownMenuRadioGroup>
          );
        })}
      </div>
      {engineLocked && (
        <p className="border-t border-rule px-3 py-2 text-caption text-muted-foreground">{t('model.locked')}</p>
      )}
    </>
  );
}
