const COLUMNS = 14;
const accents = new Set([15, 28, 29, 30, 42, 53]);
const columns = Array.from({ length: COLUMNS }, (_, column) => column);

const look = (row: number, column: number) => {
  if (row === 4 && column >= 4 && column <= 8) return 'is-amber';
  return accents.has(row * COLUMNS + column) ? 'is-accent' : undefined;
};

export function KeyboardOrthoTop({ height = 132 }: { height?: number }) {
  const keyHeight = (height - 24) / 5;
  return (
    <svg className="mch-drawing" viewBox={`0 0 380 ${height}`} height={height} aria-hidden>
      <rect x="0.5" y="0.5" width="379" height={height - 1} rx="3" />
      {[0, 1, 2, 3, 4].map((row) => columns.map((column) => (
        <rect
          key={row * COLUMNS + column}
          className={look(row, column)}
          x={6 + column * 26.5}
          y={6 + row * (keyHeight + 3)}
          width="23.5"
          height={keyHeight}
          rx="1.5"
        />
      )))}
      <text x="190" y={height + 10}>━━ 360 MM ━━</text>
    </svg>
  );
}

export const KeyboardOrthoSide = () => (
  <svg className="mch-drawing" viewBox="0 0 200 60" height="60" aria-hidden>
    <path d="M14 22 L186 15 L182 39 L18 39 Z" />
    {columns.map((column) => (
      <rect
        key={column}
        className="is-cap"
        x={19 + column * 11.7}
        y={14.6 - column * 0.48}
        width="9"
        height="6"
        rx="1"
      />
    ))}
    <line x1="4" x2="196" y1="43" y2="43" />
    <text x="100" y="56">━ 38.2 MM ━</text>
  </svg>
);

export const KeyboardOrthoFront = () => (
  <svg className="mch-drawing" viewBox="0 0 200 60" height="60" aria-hidden>
    <rect x="10" y="16" width="180" height="20" rx="2" />
    <rect className="is-port" x="89" y="22" width="22" height="8" rx="4" />
    <line x1="4" x2="196" y1="41" y2="41" />
    <text className="is-port" x="100" y="54">USB-C / DATA</text>
  </svg>
);
