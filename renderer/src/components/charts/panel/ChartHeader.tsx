import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { SegmentedSwitch } from '../../SegmentedSwitch.tsx';
import { Select } from '../../Select.tsx';
import { useOverflowMode } from '../../useOverflowMode.ts';

export interface ChartHeaderProps<Tab extends string> {
  active: Tab;
  setActive: (tab: Tab) => void;
  /** `key`: message key of the name, in the namespace "bills" unless it names another. */
  tabs: readonly { id: Tab; key: string }[];
  /** They are so few that even a narrow card has room for them. */
  keepTabs?: boolean;
  /** The controls of the active tab. */
  children?: ReactNode;
}

/** The head of a card with several charts. */
export function ChartHeader<Tab extends string>({
  active,
  setActive,
  tabs,
  keepTabs,
  children,
}: ChartHeaderProps<Tab>) {
  const { t } = useTranslation('bills');
  const { ref, compact } = useOverflowMode(620);
  const options = tabs.map(({ id, key }) => ({ value: id, label: t(key) }));
  return (
    <div ref={ref} className="flex min-h-10 shrink-0 flex-wrap items-center gap-2 px-3 py-1.5">
      {compact && !keepTabs ? (
        <Select
          value={active}
          onChange={setActive}
          options={options}
          ariaLabel={t('toolbox.viewType')}
          className="h-8 w-[132px]"
        />
      ) : (
        <SegmentedSwitch value={active} onChange={setActive} options={options} optionClassName="h-6" />
      )}
      <div className="flex min-w-36 flex-1 flex-wrap items-center justify-end gap-2">{children}</div>
    </div>
  );
}
