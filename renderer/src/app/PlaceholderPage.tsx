/*
 * Fills the place of a page that is still to come with a centred card: an icon, the caller's title
 * and description, and a translated line saying that it is coming soon.
 */
import { Wrench } from 'lucide-react';
import { useTranslation } from 'react-i18next';

/**
 * Both texts are shown as given, so the caller has to translate them. The icon and the dot are
 * hidden from screen readers.
 */
export function PlaceholderPage({ title, description }: { title: string; description: string }) {
  const { t } = useTranslation('common');
  return (
    <div className="grid min-h-[420px] flex-1 place-items-center p-6">
      <section className="flex w-full max-w-md flex-col items-center rounded-card border border-border bg-card px-8 py-10 text-center">
        <span className="grid size-11 place-items-center rounded-card bg-secondary text-muted-on-shell">
          <Wrench aria-hidden className="size-5" />
        </span>
        <h2 className="mt-4 text-base leading-6 font-semibold">{title}</h2>
        <p className="mt-1 text-muted-foreground">{description}</p>
        <span className="mt-5 inline-flex h-6 items-center gap-2 rounded-full border border-border px-2.5 text-caption text-muted-foreground">
          <span aria-hidden className="size-1.5 rounded-full bg-warning" />
          {t('state.comingSoon')}
        </span>
      </section>
    </div>
  );
}
