/*
 * Draws a small badge for an engine or provider: white letters on a coloured tile for a known id,
 * an outlined cube for any other. One lookup in a fixed table decides the border, the background
 * and the drawing alike. The badge is hidden from screen readers, so the name has to be given as
 * text elsewhere.
 */
import { cn } from '#page/components/classNames.ts';

interface Mark {
  letters: string;
  /** Of the tile under white letters. */
  colour: string;
}

/**
 * Keys are matched exactly, case included.
 */
const MARKS: Readonly<Record<string, Mark>> = {
  claude: { letters: 'CL', colour: '#b8532f' },
  codex: { letters: 'CX', colour: '#4b5563' },
  workbuddy: { letters: 'WB', colour: '#0f766e' },
  openai: { letters: 'OA', colour: '#5b5b66' },
  glm: { letters: 'GL', colour: '#1d4ed8' },
  qwen: { letters: 'QW', colour: '#6d48c8' },
  kimi: { letters: 'KM', colour: '#1f3a5f' },
  doubao: { letters: 'DB', colour: '#0e7490' },
  deepseek: { letters: 'DS', colour: '#3457c8' },
  minimax: { letters: 'MM', colour: '#be185d' },
  bedrock: { letters: 'BR', colour: '#b45309' },
  azure: { letters: 'AZ', colour: '#0369a1' },
  gemini: { letters: 'GM', colour: '#4f46e5' },
};

interface AiProviderLogoProps {
  /** A mark id, as engines and provider presets carry it. */
  logo?: string | null | undefined;
  /** Size and shape of the box. */
  className?: string;
}

/** The mark of an agent engine or a model provider; the name stands beside it. */
export function AiProviderLogo({ logo, className }: AiProviderLogoProps) {
  // Object.hasOwn keeps an id such as "constructor" from finding what every plain object inherits,
  // which would count as a mark without letters or colour. A null or undefined id gives no mark
  // either.
  const mark = logo && Object.hasOwn(MARKS, logo) ? MARKS[logo] : undefined;
  return (
    <span
      aria-hidden
      data-slot="ai-provider-logo"
      className={cn(
        'inline-grid size-4 shrink-0 place-items-center rounded-[22%] border',
        mark ? 'border-black/10 text-white' : 'border-border bg-background',
        className,
      )}
      style={mark && { background: mark.colour }}
    >
      <svg viewBox="0 0 24 24" className="size-[62%] overflow-visible">
        {mark ? (
          <text x="12" y="12.5" textAnchor="middle" dominantBaseline="central" fontSize="16" fontWeight="700">
            <tspan fill="currentColor">{mark.letters}</tspan>
          </text>
        ) : (
          <path
            d="M12 2.5 20.2 7.25V16.75L12 21.5 3.8 16.75V7.25ZM12 12V21.5M12 12 3.8 7.25M12 12 20.2 7.25"
            fill="none"
            stroke="currentColor"
            strokeWidth="1.8"
            strokeLinejoin="round"
          />
        )}
      </svg>
    </span>
  );
}
