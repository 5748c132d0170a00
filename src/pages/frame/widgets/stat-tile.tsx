/*
 * Puts single figures on cards, which a wrapper sets side by side. The tone goes to the value
 * alone; the unit beside it keeps the look of the label, since both lines share one class. Without
 * a note its element is left out.
 */
import type { ReactNode } from 'react';
import { Card } from './card';
import type { Tone } from './tone';
import './stat-tile.css';

interface StatTileProps {
  label: ReactNode;
  value: ReactNode;
  unit?: string | undefined;
  note?: ReactNode;
  tone?: Tone | undefined;
}

export function StatTile({ label, value, unit, note, tone }: StatTileProps) {
  return (
    <Card className="qv-stat">
      <div className="qv-stat-label">{label}</div>
      <div className="qv-stat-label">
        <strong data-tone={tone}>{value}</strong> {unit}
      </div>
      {note && <div className="qv-stat-note">{note}</div>}
    </Card>
  );
}

/** Tiles of one width side by side, in more lines where they don't fit. */
export function StatTiles({ children }: { children: ReactNode }) {
  return <div className="qv-stats">{children}</div>;
}
