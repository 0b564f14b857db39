import { usePlotArea } from 'recharts';
import { AXIS_TICK_FONT_SIZE } from '#page/components/charts/chartTheme.ts';
import { fitLabel, textWidth } from '#page/components/charts/textWidth.ts';
import { customLogo, providerLogo } from '#page/config/providers.ts';

/** An account that a bar stands for. */
export interface AxisAccount {
  /** What the axis calls it. */
  name: string;
  id: string;
  /** Provider type. */
  type: string;
}

interface AccountAxisTickProps {
  /** The charting library sets these four. */
  x?: number;
  y?: number;
  payload?: { value?: string | number };
  visibleTicksCount?: number;
  /** By name. */
  accounts: ReadonlyMap<string, AxisAccount>;
  accountLabel: string;
  color: string;
}

const MAX_LENGTH = 16;
/** What the logo and its gap take. */
const LOGO_ROOM = 22;
/** Between two names. */
const GAP = 8;

/** A bare account number says what it is. */
export const accountTitle = (name: string, accountLabel: string): string =>
  /^\d+$/.test(name) ? `${accountLabel} ${name}` : name;

/** Names an account under its bar, with its provider's logo. */
export function AccountAxisTick(props: AccountAxisTickProps) {
  const { x = 0, y = 0, payload, visibleTicksCount = 1, accounts, accountLabel, color } = props;
  const plot = usePlotArea();
  const category = String(payload?.value ?? '');
  const account = accounts.get(category);
  const title = accountTitle(category, accountLabel);
  const indent = account ? LOGO_ROOM : 0;
  const room = (plot?.width ?? Number.POSITIVE_INFINITY) / visibleTicksCount - indent - GAP;
  const short = title.length > MAX_LENGTH ? `${title.slice(0, MAX_LENGTH - 1)}…` : title;
  const label = fitLabel(short, room, AXIS_TICK_FONT_SIZE);
  const width = indent + textWidth(label, AXIS_TICK_FONT_SIZE);
  return (
    <g transform={`translate(${x - width / 2}, ${y})`}>
      <title>{account ? `${accountLabel} ${category}\n${account.id}` : category}</title>
      {account && (
        <>
          <rect y={8} width={18} height={18} rx={5} fill="#ffffff" stroke="rgb(var(--border))" />
          <image
            href={providerLogo(account.type) ?? customLogo}
            x={2}
            y={10}
            width={14}
            height={14}
            preserveAspectRatio="xMidYMid meet"
          />
        </>
      )}
      <text x={indent} y={21} fontSize={AXIS_TICK_FONT_SIZE} fill={color}>
        {label}
      </text>
    </g>
  );
}
