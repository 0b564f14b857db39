import type { ReactNode } from 'react';

// Small drawings of what a template makes, on a canvas of 220 by 96.

const chart = (place: number) => `rgb(var(--chart-${place}))`;
const quiet = 'rgb(var(--muted-foreground) / 0.35)';

const Canvas = ({ children }: { children: ReactNode }) => (
  <svg aria-hidden viewBox="0 0 220 96" width="220" height="96" fill="none" className="relative max-w-full">
    {children}
  </svg>
);

interface Box {
  x: number;
  y: number;
  width: number;
  height: number;
}

const Sheet = (box: Box) => (
  <rect {...box} rx="4" fill="rgb(var(--background))" stroke="rgb(var(--border))" strokeWidth="1" />
);

/** A ring with two coloured arcs. */
function Ring({ x, y, radius, colours }: { x: number; y: number; radius: number; colours: [string, string] }) {
  const arc = { cx: x, cy: y, r: radius, pathLength: 100, strokeWidth: radius / 2.2 };
  return (
    <g transform={`rotate(-90 ${x} ${y})`}>
      <circle {...arc} stroke={quiet} />
      <circle {...arc} stroke={colours[0]} strokeDasharray="42 58" />
      <circle {...arc} stroke={colours[1]} strokeDasharray="24 76" strokeDashoffset="-45" />
    </g>
  );
}

const Line = ({ points, colour }: { points: string; colour: string }) => (
  <polyline points={points} stroke={colour} strokeWidth="2" strokeLinecap="round" strokeLinejoin="round" />
);

export const BlankPreview = () => (
  <Canvas>
    <rect x="62" y="18" width="96" height="60" rx="8" stroke={quiet} strokeWidth="1.5" strokeDasharray="5 4" />
    <path d="M110 39v18M101 48h18" stroke="rgb(var(--muted-foreground))" strokeWidth="2" strokeLinecap="round" />
  </Canvas>
);

const BARS = [12, 18, 9, 21, 15, 24, 13];

export const AccountDashboardPreview = () => (
  <Canvas>
    <Sheet x={30} y={10} width={104} height={36} />
    <Line points="38,38 56,33 74,35 92,25 110,26 126,16" colour={chart(2)} />
    <Sheet x={140} y={10} width={50} height={36} />
    <Ring x={165} y={28} radius={10} colours={[chart(2), chart(1)]} />
    <Sheet x={30} y={52} width={160} height={34} />
    {BARS.map((height, place) => (
      <rect
        key={height}
        x={42 + place * 20}
        y={82 - height}
        width="12"
        height={height}
        rx="1.5"
        fill={place % 2 ? chart(2) : quiet}
      />
    ))}
  </Canvas>
);

export const PanelSetPreview = () => (
  <Canvas>
    <Sheet x={30} y={10} width={160} height={35} />
    <Line points="40,36 60,22 80,32 100,19 120,30 140,20 160,27 180,17" colour={chart(4)} />
    <Sheet x={30} y={51} width={160} height={35} />
    <Line points="40,66 60,77 80,62 100,74 120,60 140,72 160,63 180,70" colour={chart(4)} />
  </Canvas>
);

const STACKS = [
  [14, 10, 8],
  [18, 12, 10],
  [12, 14, 7],
  [20, 15, 11],
] as const;

export const AllAccountsPreview = () => (
  <Canvas>
    {STACKS.map(([first, second, third], place) => (
      <g key={first}>
        <rect x={32 + place * 22} y={78 - first} width="14" height={first} fill={chart(1)} />
        <rect x={32 + place * 22} y={77 - first - second} width="14" height={second} fill={chart(2)} />
        <rect x={32 + place * 22} y={76 - first - second - third} width="14" height={third} fill={chart(3)} />
      </g>
    ))}
    <path d="M26 79.5h92" stroke={quiet} strokeWidth="1.5" />
    <Ring x={162} y={50} radius={20} colours={[chart(1), chart(2)]} />
  </Canvas>
);

const BRANCHES = [20, 48, 76];

export const DomainPreview = () => (
  <Canvas>
    {BRANCHES.map(y => (
      <path key={y} d={`M62 48C78 48 78 ${y} 94 ${y}`} stroke={quiet} strokeWidth="1.5" />
    ))}
    <rect x="26" y="37" width="36" height="22" rx="4" fill={chart(3)} />
    {BRANCHES.map(y => (
      <Sheet key={y} x={94} y={y - 8} width={30} height={16} />
    ))}
    <Ring x={168} y={48} radius={20} colours={[chart(3), chart(4)]} />
  </Canvas>
);
