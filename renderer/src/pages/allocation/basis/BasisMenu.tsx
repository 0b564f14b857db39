import { Check, ChevronDown, ChevronRight, TriangleAlert } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { AllocationService, type AllocationBasis, type BoundAccount } from '#page/api/AllocationService.ts';
import { changedSince } from '#page/api/changeStored.ts';
import { requireQuerySuccess } from '#page/api/requireQuerySuccess.ts';
import { Button } from '#page/components/Button.tsx';
import { cn } from '#page/components/classNames.ts';
import { moveWithArrows, PickerRow } from '#page/components/pickerParts.tsx';
import { Popover, PopoverContent, PopoverTrigger } from '#page/components/Popover.tsx';
import { Spinner } from '#page/components/Spinner.tsx';
import { useSave } from '#page/components/useSave.ts';
import { focusAtOnce } from '#page/components/focusAtOnce.ts';
import { accountKey } from '../accountKey.ts';
import { tellFailure } from '../tellFailure.ts';
import { BASES, basisOf } from './basisLabel.ts';
import { TagKeyList, type TagMode } from './TagKeyList.tsx';

interface BasisMenuProps {
  domainId: string;
  rulesetId: string;
  account: BoundAccount;
  disabled?: boolean;
  labeled?: boolean;
}

/** Shows what an account is divided by, and changes it. */
export function BasisMenu({ domainId, rulesetId, account, disabled = false, labeled = false }: BasisMenuProps) {
  const { t } = useTranslation('bills');
  const [open, setOpen] = useState(false);
  const face = <BasisFace account={account} labeled={labeled} />;
  const look = cn(
    'flex min-w-0 items-center gap-2 rounded-control text-left',
    labeled ? 'h-11 bg-secondary px-3' : 'h-8 px-2',
  );
  if (disabled) {
    return (
      <span aria-disabled title={t('allocation.edit.basisInGeneral')} className={cn(look, 'opacity-50')}>
        {face}
      </span>
    );
  }
  return (
    <Popover open={open} onOpenChange={setOpen}>
      <PopoverTrigger
        className={cn(look, 'transition-colors duration-150 hover:bg-accent data-[state=open]:bg-accent')}
        onClick={event => event.stopPropagation()}
      >
        {face}
        <ChevronDown aria-hidden className="size-3.5 shrink-0 text-muted-foreground" />
      </PopoverTrigger>
      <PopoverContent
        className="w-80"
        onKeyDown={moveWithArrows}
        onOpenAutoFocus={event => event.preventDefault()}
        // React carries clicks up to the table's row, which would open the account.
        onClick={event => event.stopPropagation()}
      >
        <BasisChoice domainId={domainId} rulesetId={rulesetId} account={account} onClose={() => setOpen(false)} />
      </PopoverContent>
    </Popover>
  );
}

function BasisFace({ account, labeled }: { account: BoundAccount; labeled: boolean }) {
  const { t } = useTranslation('bills');
  const { Icon, title } = BASES[basisOf(account)];
  return (
    <>
      <Icon aria-hidden className="size-4 shrink-0 text-muted-foreground" />
      <span className="min-w-0">
        {labeled && (
          <span className="block text-[11px] leading-4 text-muted-foreground">{t('allocation.edit.colMode')}</span>
        )}
        <span className="flex min-w-0 items-center gap-1.5">
          <span className="truncate">{t(title)}</span>
          {account.key && (
            <span className="max-w-28 truncate rounded-full bg-brand/14 px-2 text-[11px] leading-[18px] font-medium text-brand">
              {account.key}
            </span>
          )}
        </span>
      </span>
    </>
  );
}

interface BasisChoiceProps {
  domainId: string;
  rulesetId: string;
  account: BoundAccount;
  onClose: () => void;
}

const needsKey = (mode: AllocationBasis): mode is TagMode => mode === 'tag' || mode === 'vtag';

/** It lives as long as the menu is open, so that each opening starts from what holds. */
function BasisChoice({ domainId, rulesetId, account, onClose }: BasisChoiceProps) {
  const { t } = useTranslation('bills');
  const current = { mode: basisOf(account), key: account.key ?? '' };
  const [view, setView] = useState<'root' | TagMode>('root');
  const [returned, setReturned] = useState(false);
  const [pending, setPending] = useState(current);
  const changed = pending.mode !== current.mode || (needsKey(pending.mode) && pending.key !== current.key);
  const lacksKey = needsKey(pending.mode) && !pending.key;

  const { save, saving } = useSave(
    async () => {
      const { data } = requireQuerySuccess(await AllocationService.listAccounts(domainId, rulesetId));
      const now = data?.list?.find(each => accountKey(each) === accountKey(account));
      // What a colleague has allocated by another basis since isn't cleared unseen.
      if (!now || basisOf(now) !== current.mode || (now.key ?? '') !== current.key) throw changedSince();
      return AllocationService.setMode(domainId, rulesetId, {
        accountId: account.accountId,
        rbacAccessId: account.rbacAccessId,
        month: '',
        mode: pending.mode,
        key: needsKey(pending.mode) ? pending.key : '',
      });
    },
    { saved: t('allocation.edit.basisSwitched'), failed: tellFailure },
  );
  return (
    <>
      {view === 'root' ? (
        // What had the focus went with the other view.
        <div
          tabIndex={-1}
          ref={returned ? focusAtOnce : undefined}
          className="flex flex-col gap-0.5 p-1.5 outline-none"
        >
          {(Object.keys(BASES) as AllocationBasis[]).map(mode => (
            <BasisOption
              key={mode}
              mode={mode}
              chosen={pending.mode === mode}
              current={current.mode === mode}
              keyText={pending.mode === mode ? pending.key : ''}
              onClick={() => (needsKey(mode) ? setView(mode) : setPending({ mode, key: '' }))}
            />
          ))}
        </div>
      ) : (
        <TagKeyList
          mode={view}
          account={account}
          chosen={pending.mode === view ? pending.key : ''}
          onChoose={key => setPending({ mode: view, key })}
          onBack={() => {
            setReturned(true);
            setView('root');
          }}
        />
      )}
      {changed && (
        <div className="flex items-center gap-2 border-t border-rule bg-warning/8 px-3 py-2.5">
          <TriangleAlert aria-hidden className="size-4 shrink-0 text-warning" />
          <span className="min-w-0 flex-1 text-caption">
            {t(lacksKey ? 'allocation.edit.pickKey' : 'allocation.edit.switchConfirm')}
          </span>
          <Button
            variant="destructive"
            size="sm"
            disabled={lacksKey || saving}
            onClick={() => void save().then(saved => saved && onClose())}
          >
            {saving && <Spinner />}
            {t('allocation.edit.switch')}
          </Button>
        </div>
      )}
    </>
  );
}

interface BasisOptionProps {
  mode: AllocationBasis;
  chosen: boolean;
  current: boolean;
  keyText: string;
  onClick: () => void;
}

function BasisOption({ mode, chosen, current, keyText, onClick }: BasisOptionProps) {
  const { t } = useTranslation('bills');
  const { Icon, title } = BASES[mode];
  return (
    <PickerRow aria-pressed={chosen} className={cn('h-10', chosen && 'bg-selected')} onClick={onClick}>
      <span className="grid size-7 shrink-0 place-items-center rounded-control bg-foreground/6">
        <Icon aria-hidden className="size-4" />
      </span>
      <span className="flex-1 truncate">{t(title)}</span>
      {needsKey(mode) ? (
        <>
          {keyText && <span className="max-w-24 truncate text-caption text-muted-foreground">{keyText}</span>}
          <ChevronRight aria-hidden className="size-4 shrink-0 text-muted-foreground" />
        </>
      ) : (
        current && <Check aria-hidden className="size-4 shrink-0 text-brand" />
      )}
    </PickerRow>
  );
}
