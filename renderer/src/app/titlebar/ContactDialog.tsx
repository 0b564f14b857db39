/*
 * Shows the support address, a list of what a message should contain and the details of the
 * running app, with one copy button for the address and another for the details. Whether the
 * dialog is open belongs to the parent, which is asked to close it through onClose. The details
 * are gathered as pairs of label and value, so that what is shown and what is copied come from the
 * same rows.
 */
import { Check } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { Button } from '#page/components/Button.tsx';
import { CopyMark } from '#page/components/CopyMark.tsx';
import {
  Dialog,
  DialogBody,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#page/components/Dialog.tsx';
import { IconButton } from '#page/components/IconButton.tsx';
import { useCopy } from '#page/components/useCopy.ts';
import { workspaceDisplayName } from '#page/components/workspaceDisplayName.ts';
import { SUPPORT } from '#page/config/settings.ts';
import { version } from '../../../../package.json';
import { useWorkspace } from '../context/WorkspaceContext.tsx';
import { useEngineVersion } from '../settings/useEngineVersion.ts';
import { type Environment, environmentText, osName } from './environment.ts';

const box = 'rounded-card border border-border';

/** Where to write to, and what the answer will need. */
export function ContactDialog({ open, onClose }: { open: boolean; onClose: () => void }) {
  // Only a request to close is passed on below: next || onClose() does nothing when next is true,
  // since opening is the parent's business.
  const { t } = useTranslation('common');
  return (
    <Dialog open={open} onOpenChange={next => next || onClose()}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>{t('help.contact')}</DialogTitle>
          <DialogDescription>{t('help.contactDesc')}</DialogDescription>
        </DialogHeader>
        <DialogBody className="flex flex-col gap-4">
          <Address />
          <section>
            <h3 className="font-medium">{t('help.include')}</h3>
            <ol className="mt-1.5 list-decimal space-y-1 pl-5 text-muted-foreground marker:text-caption">
              <li>{t('help.includeWhat')}</li>
              <li>{t('help.includeEnv')}</li>
              <li>{t('help.includeBundle')}</li>
            </ol>
          </section>
          <EnvironmentBox />
        </DialogBody>
        <DialogFooter className="justify-end">
          <Button onClick={onClose}>{t('help.done')}</Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}

function Address() {
  const { t } = useTranslation('common');
  // This state is separate from the one in EnvironmentBox, so copying the address marks only this
  // button.
  const { copied, copy } = useCopy();
  return (
    <div className={`${box} flex items-center justify-between gap-2 py-1 pr-1 pl-3`}>
      <span className="truncate font-medium select-text">{SUPPORT}</span>
      <IconButton label={t('help.copy')} onClick={() => void copy(SUPPORT)}>
        <CopyMark copied={copied} />
      </IconButton>
    </div>
  );
}

/**
 * The order here is the order on screen. Each label also serves as a React key in EnvironmentBox,
 * so no two may be equal.
 */
function useEnvironment(): Environment {
  const { t } = useTranslation('common');
  const { activeWorkspace } = useWorkspace();
  const engineVersion = useEngineVersion();
  // Gives for example 'Sales (remote)'. Without an active workspace there is no such text, and the
  // row shows a dash instead of vanishing.
  const workspace = activeWorkspace && `${workspaceDisplayName(activeWorkspace, t)} (${activeWorkspace.type})`;
  return [
    ['Tesvo', version],
    ['Qan', engineVersion],
    [t('help.envWorkspace'), workspace ?? '—'],
    [t('help.envOs'), osName()],
  ];
}

function EnvironmentBox() {
  const { t } = useTranslation('common');
  const { copied, copy } = useCopy();
  // Each pair below sits in a div with the class contents, which holds the key yet leaves dt and
  // dd as cells of the grid. A long value is cut off there, so its title carries the full text.
  const rows = useEnvironment();
  return (
    <section className={box}>
      <header className="flex h-9 items-center justify-between border-b border-rule px-3">
        <h3 className="font-medium">{t('help.env')}</h3>
        <button
          type="button"
          className="flex items-center gap-1 rounded text-caption text-brand hover:underline"
          onClick={() => void copy(environmentText(rows))}
        >
          {copied && <Check aria-hidden className="size-3.5" />}
          {t(copied ? 'help.copied' : 'help.copy')}
        </button>
      </header>
      <dl className="grid grid-cols-[auto_minmax(0,1fr)] gap-x-6 gap-y-1 px-3 py-2 text-caption">
        {rows.map(([label, value]) => (
          <div key={label} className="contents">
            <dt className="text-muted-foreground">{label}</dt>
            <dd title={value} className="truncate text-right font-mono select-text">
              {value}
            </dd>
          </div>
        ))}
      </dl>
    </section>
  );
}
