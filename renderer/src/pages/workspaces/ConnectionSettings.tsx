import { type LucideIcon, Network, ShieldCheck, Wifi } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { cn } from '#page/components/classNames.ts';
import { WorkButton, type WorkButtonProps } from '#page/components/WorkButton.tsx';

/** The heading of a part of the settings. */
export function SectionTitle({ Icon = Wifi, children }: { Icon?: LucideIcon; children: ReactNode }) {
  return (
    <h3 className="flex min-h-8 items-center gap-2 font-semibold">
      <Icon aria-hidden className="size-4 text-muted-foreground" />
      {children}
    </h3>
  );
}

interface ConnectionSettingsLayoutProps {
  /** How the target is reached. */
  route: ReactNode;
  target: ReactNode;
  disabled: boolean;
}

/** The frame of a workspace's connection: side by side where the pane, not the window, has the room. */
export function ConnectionSettingsLayout({ route, target, disabled }: ConnectionSettingsLayoutProps) {
  const { t } = useTranslation('common');
  return (
    <div className="@container">
      <h2 className="flex h-10 items-center gap-2 border-b border-rule px-4 font-semibold">
        <Network aria-hidden className="size-4 text-muted-foreground" />
        {t('workspace.connectionSettings')}
      </h2>
      <fieldset
        disabled={disabled}
        className="grid divide-y divide-rule @min-[680px]:grid-cols-2 @min-[680px]:divide-x @min-[680px]:divide-y-0"
      >
        <section className="grid min-w-0 content-start gap-2 px-4 pt-2.5 pb-4">{route}</section>
        <section className="grid min-w-0 content-start gap-2 px-4 pt-2.5 pb-4">{target}</section>
      </fieldset>
    </div>
  );
}

export interface ConnectionMessage {
  text: string;
  /** Absent: neither good nor bad news. */
  success?: boolean;
}

export const messageTone = (success: boolean | undefined) => {
  if (success === undefined) return 'text-muted-foreground';
  return success ? 'text-success' : 'text-destructive';
};

interface ConnectionSettingsFooterProps {
  message: string;
  success?: boolean | undefined;
  /** The buttons. */
  children: ReactNode;
}

export function ConnectionSettingsFooter({ message, success, children }: ConnectionSettingsFooterProps) {
  return (
    <div className="flex flex-wrap items-center justify-end gap-x-4 gap-y-2 border-t border-rule px-4 py-3">
      <output className={cn('min-w-52 flex-1 wrap-anywhere', messageTone(success))}>{message}</output>
      <div className="flex shrink-0 gap-2">{children}</div>
    </div>
  );
}

export const ConnectionTestButton = (button: Omit<WorkButtonProps, 'Icon' | 'variant'>) => (
  <WorkButton variant="outline" Icon={ShieldCheck} {...button} />
);
