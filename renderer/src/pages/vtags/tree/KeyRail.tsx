import { PanelLeftOpen, Plus } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { VTagKey } from '#page/api/VtService.ts';
import { cn } from '#page/components/classNames.ts';
import { IconButton } from '#page/components/IconButton.tsx';
import { KeyAvatar } from '../values/marks.tsx';

interface KeyRailProps {
  vTags: readonly VTagKey[];
  activeKeyId: string;
  onSelectKey: (keyId: string) => void;
  onCreate: () => void;
  onUnfold: () => void;
}

/** All that is left of the folded tree: a way to each key. */
export function KeyRail({ vTags, activeKeyId, onSelectKey, onCreate, onUnfold }: KeyRailProps) {
  const { t } = useTranslation('vt');
  return (
    <aside aria-label={t('title')} className="flex w-[52px] shrink-0 flex-col items-center border-r border-border">
      <div className="grid h-10 shrink-0 place-items-center">
        <IconButton label={t('expandKeys')} onClick={onUnfold}>
          <PanelLeftOpen aria-hidden />
        </IconButton>
      </div>
      <IconButton label={t('newKey')} onClick={onCreate}>
        <Plus aria-hidden />
      </IconButton>
      <span aria-hidden className="my-2 h-px w-6 shrink-0 bg-border" />
      <nav aria-label={t('title')} className="flex min-h-0 flex-col gap-1 overflow-y-auto pb-3 [scrollbar-width:none]">
        {vTags.map(({ keyId, key }, index) => (
          <IconButton
            key={keyId}
            label={key}
            aria-current={keyId === activeKeyId || undefined}
            className={cn('size-8', keyId === activeKeyId && 'bg-accent')}
            onClick={() => onSelectKey(keyId)}
          >
            <KeyAvatar index={index} name={key} />
          </IconButton>
        ))}
      </nav>
    </aside>
  );
}
