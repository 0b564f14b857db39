import { ArrowUpRight } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { cn } from '#page/components/classNames.ts';
import { Select } from '#page/components/Select.tsx';
import { Tabs, TabsContent, TabsList, TabsTrigger } from '#page/components/Tabs.tsx';
import { useHorizontalOverflow } from '#page/components/useHorizontalOverflow.ts';
import { websiteGuideUrl } from '../parts/websiteGuideUrl.ts';
import type { SectionDef, SectionId } from './sections.ts';

interface SectionTabsProps {
  sections: readonly SectionDef[];
  shown: SectionId;
  onChange: (id: SectionId) => void;
  accountType: string;
  /** The shown section. */
  children: ReactNode;
}

/** The sections of an account's page as a row of tabs, or as a drop-down where the row has no room. */
export function SectionTabs({ sections, shown, onChange, accountType, children }: SectionTabsProps) {
  const { t, i18n } = useTranslation('account');
  const { ref, overflowed } = useHorizontalOverflow(`${sections.length} ${i18n.language}`);
  const guide = websiteGuideUrl(accountType, i18n.language);
  const current = sections.find(({ id }) => id === shown);
  return (
    <Tabs value={shown} onValueChange={id => onChange(id as SectionId)}>
      <div className="mb-3 min-w-0">
        <div ref={ref} className={cn('flex items-center gap-3 border-b border-border pl-1', overflowed && 'hidden')}>
          <TabsList className="shrink-0 flex-nowrap gap-x-4 border-b-0">
            {sections.map(({ id, label, Icon, danger }) => (
              <TabsTrigger
                key={id}
                value={id}
                className={cn(
                  'after:bg-foreground',
                  danger && 'text-destructive hover:text-destructive data-[state=active]:text-destructive',
                )}
              >
                <Icon aria-hidden />
                {t(label)}
              </TabsTrigger>
            ))}
          </TabsList>
          {guide && (
            <a
              href={guide}
              target="_blank"
              rel="noreferrer"
              className="ml-auto flex shrink-0 items-center gap-1 rounded px-1 text-muted-foreground hover:text-foreground"
            >
              {t('detail.setupGuide')}
              <ArrowUpRight aria-hidden className="size-4" />
            </a>
          )}
        </div>
        {overflowed && (
          <Select
            value={shown}
            onChange={onChange}
            ariaLabel={current && t(current.label)}
            options={sections.map(({ id, label, Icon, danger }) => ({
              value: id,
              label: (
                <span className={cn('flex items-center gap-2', danger && 'text-destructive')}>
                  <Icon aria-hidden className="size-4 shrink-0" />
                  {t(label)}
                </span>
              ),
            }))}
          />
        )}
      </div>
      <TabsContent value={shown}>{children}</TabsContent>
    </Tabs>
  );
}
