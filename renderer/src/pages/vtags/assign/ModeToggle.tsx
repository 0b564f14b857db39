import { Box, Check, ChevronDown, Layers } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ProvAccount, VTagKeyMode } from '#common/accountRecords.ts';
import { qk } from '#page/api/queryKeys.ts';
import { useReread } from '#page/api/useReread.ts';
import type { VTagKey, VTagMappingGroup } from '#page/api/VtService.ts';
import { BareButton } from '#page/components/BareButton.tsx';
import { cn } from '#page/components/classNames.ts';
import { FormDialog } from '#page/components/FormDialog.tsx';
import { Popover, PopoverContent, PopoverTrigger } from '#page/components/Popover.tsx';
import { useSave } from '#page/components/useSave.ts';
import { modeOf } from '../modeOf.ts';
import { readAccountGroups } from '../useVTagGroups.ts';
import { modeChange } from './modeChange.ts';
import { countAssigned } from './useUnits.ts';

interface ModeToggleProps {
  account: ProvAccount;
  vTag: VTagKey;
  /** The account's own; undefined until they are known. */
  groups: readonly VTagMappingGroup[] | undefined;
  /** YYYY-MM */
  month: string;
  /** Values are still being saved: by the old method. */
  busy: boolean;
  /** Until a switch has ended, a value would be saved by the method that is left. */
  onSwitching: (switching: boolean) => void;
}

const ICONS = { dim: Layers, resource: Box };

/** By what an account's costs get their values. Another method begins anew. */
export function ModeToggle({ account, vTag: { keyId, key }, groups, month, busy, onSwitching }: ModeToggleProps) {
  const { t } = useTranslation('vt');
  const reread = useReread();
  const [open, setOpen] = useState(false);
  const [asked, setAsked] = useState<{ next: VTagKeyMode; assigned: number } | null>(null);
  const mode = modeOf(account, keyId);
  const names = { dim: t('modeDim'), resource: t('modeResource') };

  const { save, saving } = useSave(
    async (next: VTagKeyMode, confirmed: boolean) => {
      if (!confirmed && (await readAccountGroups(keyId, account.id)).length > 0) {
        setAsked({ next, assigned: await countAssigned(account.id, keyId) });
        return false;
      }
      const name = t('account.values', { key, account: account.name });
      await modeChange.begin(name, { keyId, accountId: account.id, month, next });
      await Promise.all([qk.accounts.list(), ['vt'], ['vtRes']].map(reread));
      return true;
    },
    { saved: (done, next) => (done ? t('mode.changed', { mode: names[next] }) : null), failed: t('modeSwitchFailed') },
  );
  const switchTo = async (next: VTagKeyMode, confirmed: boolean) => {
    onSwitching(true);
    const done = await save(next, confirmed);
    onSwitching(false);
    return done;
  };
  const choose = (next: VTagKeyMode) => {
    setOpen(false);
    if (next !== mode) void switchTo(next, false);
  };
  const confirm = async (next: VTagKeyMode) => {
    if (await switchTo(next, true)) setAsked(null);
  };
  const Icon = ICONS[mode];
  return (
    <>
      <Popover open={open} onOpenChange={setOpen}>
        <PopoverTrigger asChild>
          <BareButton
            disabled={!groups || busy || saving}
            className="flex h-10 items-center gap-2.5 rounded-control bg-secondary px-3 text-left hover:bg-accent disabled:opacity-50"
          >
            <Icon aria-hidden className="size-4 text-muted-foreground" />
            <span className="leading-4">
              <span className="block text-[11px] text-muted-foreground">{t('bills:allocation.edit.colMode')}</span>
              <span className="block font-medium">{names[mode]}</span>
            </span>
            <ChevronDown aria-hidden className="size-4 text-muted-foreground" />
          </BareButton>
        </PopoverTrigger>
        <PopoverContent align="end" className="w-80 p-1">
          <ModeOption mode="dim" current={mode} name={names.dim} hint={t('modeDimHint')} onChoose={choose} />
          <ModeOption
            mode="resource"
            current={mode}
            name={names.resource}
            hint={t(account.hasResourceBill ? 'modeResourceHint' : 'modeResourceUnsupported')}
            disabled={!account.hasResourceBill}
            onChoose={choose}
          />
        </PopoverContent>
      </Popover>
      {asked && (
        <FormDialog
          title={t('mode.confirmTitle', { mode: names[asked.next] })}
          submit={t('mode.confirmSubmit')}
          destructive
          saving={saving}
          onClose={() => setAsked(null)}
          onSubmit={() => void confirm(asked.next)}
        >
          <p>{t('mode.confirm', { count: asked.assigned, key })}</p>
        </FormDialog>
      )}
    </>
  );
}

interface ModeOptionProps {
  mode: VTagKeyMode;
  current: VTagKeyMode;
  name: string;
  hint: string;
  disabled?: boolean;
  onChoose: (mode: VTagKeyMode) => void;
}

function ModeOption({ mode, current, name, hint, disabled = false, onChoose }: ModeOptionProps) {
  const Icon = ICONS[mode];
  return (
    <button
      type="button"
      disabled={disabled}
      aria-pressed={mode === current}
      className="flex w-full items-start gap-2.5 rounded-control p-2 text-left hover:bg-accent focus-visible:-outline-offset-2 disabled:hover:bg-transparent"
      onClick={() => onChoose(mode)}
    >
      <Icon aria-hidden className="mt-0.5 size-4 shrink-0 text-muted-foreground" />
      <span className="min-w-0 flex-1">
        <span className={cn('block font-medium', disabled && 'text-muted-foreground')}>{name}</span>
        <span className="block text-caption text-muted-foreground">{hint}</span>
      </span>
      {mode === current && <Check aria-hidden className="mt-0.5 size-4 shrink-0" />}
    </button>
  );
}
