/*
 * Offers help from a menu: the documentation, contact, a diagnostics export and clearing the
 * cache, with the versions at the bottom. The two entries that have a dialog only report its name;
 * HelpMenu holds that name and renders both dialogs beside the menu, so that they outlive its
 * closing. Failures of the export and of the clearing end as toasts.
 */
import { BookOpen, CircleQuestionMark, Eraser, Mail, PackageOpen } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { errorMessage } from '#page/api/errorMessage.ts';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '#page/components/DropdownMenu.tsx';
import { useToast } from '#page/components/useToast.tsx';
import { DOCS } from '#page/config/settings.ts';
import { version } from '../../../../package.json';
import { ClearCacheDialog } from '../settings/ClearCacheDialog.tsx';
import { useDiagnosticsExport } from '../settings/useDiagnosticsExport.ts';
import { useEngineVersion } from '../settings/useEngineVersion.ts';
import { ContactDialog } from './ContactDialog.tsx';

type HelpDialog = 'contact' | 'clearCache';

export function HelpMenu({ triggerClassName }: { triggerClassName: string }) {
  const { t } = useTranslation('common');
  // One value serves both dialogs, so that they can't be open at the same time; null means
  // neither.
  const [dialog, setDialog] = useState<HelpDialog | null>(null);
  const close = () => setDialog(null);
  return (
    <>
      <DropdownMenu>
        <DropdownMenuTrigger className={triggerClassName} aria-label={t('help.title')} title={t('help.title')}>
          <CircleQuestionMark aria-hidden className="size-4" />
        </DropdownMenuTrigger>
        <DropdownMenuContent align="end" className="min-w-56">
          <HelpItems onOpen={setDialog} />
        </DropdownMenuContent>
      </DropdownMenu>
      <ContactDialog open={dialog === 'contact'} onClose={close} />
      <ClearCache open={dialog === 'clearCache'} onClose={close} />
    </>
  );
}

/** Mounted when the menu opens, so that the engine is asked for its version by then, and not while it starts. */
function HelpItems({ onOpen }: { onOpen: (dialog: HelpDialog) => void }) {
  const { t } = useTranslation('common');
  const toast = useToast();
  const engineVersion = useEngineVersion();
  // The menu item doesn't wait for the promise, so the catch there is what keeps a failure from
  // going unhandled. When errorMessage finds no text, the toast gets an empty one in its place.
  const exportPackage = useDiagnosticsExport();
  return (
    <>
      <DropdownMenuItem onSelect={() => window.open(DOCS, '_blank', 'noopener')}>
        <BookOpen aria-hidden />
        {t('help.docs')}
      </DropdownMenuItem>
      <DropdownMenuItem onSelect={() => onOpen('contact')}>
        <Mail aria-hidden />
        {t('help.contact')}
      </DropdownMenuItem>
      <DropdownMenuItem
        onSelect={() =>
          void exportPackage().catch((error: unknown) =>
            toast.error(t('help.exportFailed', { error: errorMessage(error) ?? '' })),
          )
        }
      >
        <PackageOpen aria-hidden />
        {t('help.export')}
      </DropdownMenuItem>
      <DropdownMenuItem onSelect={() => onOpen('clearCache')}>
        <Eraser aria-hidden />
        {t('help.clearCache')}
      </DropdownMenuItem>
      <DropdownMenuSeparator />
      <DropdownMenuLabel className="tnum flex gap-4 pt-1 font-normal normal-case">
        <Version of="Tesvo" is={version} />
        <Version of="Qan" is={engineVersion} />
      </DropdownMenuLabel>
    </>
  );
}

/**
 * The space is inside the template string because JSX drops whitespace at the end of a line.
 */
function Version({ of, is }: { of: string; is: string }) {
  return (
    <span>
      {`${of} `}
      <span className="text-foreground">{is}</span>
    </span>
  );
}

function ClearCache({ open, onClose }: { open: boolean; onClose: () => void }) {
  const { t } = useTranslation('settings');
  const toast = useToast();
  const [clearing, setClearing] = useState(false);
  // Closes the dialog whether or not the clearing succeeded, with a toast in case of failure. The
  // flag must be reset by hand: this component stays mounted between openings, and the dialog
  // would otherwise come up busy the next time.
  const clear = async () => {
    setClearing(true);
    try {
      await window.qan.diagnostics.clearCache();
    } catch (error) {
      toast.error(t('about.actionFailed', { error: errorMessage(error) ?? '' }));
    }
    setClearing(false);
    onClose();
  };
  return <ClearCacheDialog open={open} clearing={clearing} onCancel={onClose} onConfirm={() => void clear()} />;
}
