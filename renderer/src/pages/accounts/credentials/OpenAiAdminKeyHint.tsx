import { ExternalLink, Info } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { ADMIN_KEYS_URL } from '#page/config/settings.ts';

/** Which of OpenAI's keys can read costs. */
export function OpenAiAdminKeyHint() {
  const { t } = useTranslation('account');
  return (
    <div className="flex gap-2.5 rounded-card bg-foreground/4 px-3 py-2.5 text-caption text-muted-on-shell">
      <Info aria-hidden className="size-4 shrink-0" />
      <div className="flex min-w-0 flex-col items-start gap-1">
        <p>{t('provider.descriptions.OpenAI')}</p>
        <p>{t('openaiAdminKey.hint')}</p>
        <a
          href={ADMIN_KEYS_URL}
          target="_blank"
          rel="noreferrer"
          className="inline-flex items-center gap-1 font-medium text-brand hover:underline"
        >
          {t('openaiAdminKey.link')}
          <ExternalLink aria-hidden className="size-3" />
        </a>
      </div>
    </div>
  );
}
