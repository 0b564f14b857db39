import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { Select } from '#page/components/Select.tsx';
import { Tabs, TabsList, TabsTrigger } from '#page/components/Tabs.tsx';
import { useOverflowMode } from '#page/components/useOverflowMode.ts';

export interface ChartHeaderProps<Tab extends string> {
  active: Tab;
  setActive: (tab: Tab) => void;
  /** `key`: message key of the name, namespace "bills". */
  tabs: readonly { id: Tab; key: string }[];
  /** The controls of the active tab. */
  children?: ReactNode;
}

/** The head of a card with several charts. */
export function ChartHeader<Tab extends string>({ active, setActive, tabs, children }: ChartHeaderProps<Tab>) {
  const { t } = useTranslation('bills');
  const { ref, compact } = useOverflowMode(620);
  return (
    <div ref={ref} className="flex min-h-10 shrink-0 flex-wrap items-center gap-2 px-3 py-1.5">
      {compact ? (
        <Select
          value={active}
          onChange={setActive}
          options={tabs.map(({ id, key }) => ({ value: id, label: t(key) }))}
          ariaLabel={t('toolbox.viewType')}
          className="h-8 w-[132px]"
        />
      ) : (
        <Tabs value={active} onValueChange={tab => setActive(tab as Tab)}>
          <TabsList variant="segmented">
            {tabs.map(({ id, key }) => (
              <TabsTrigger key={id} value={id} className="h-6">
                {t(key)}
              </TabsTrigger>
            ))}
          </TabsList>
        </Tabs>
      )}
      <div className="flex min-w-36 flex-1 flex-wrap items-center justify-end gap-2">{children}</div>
    </div>
  );
}
