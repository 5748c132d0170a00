import { Button } from 'antd';
import { useEffect, useState } from 'react';
import { t } from '#shared/text/i18n';
import { useLive, useLiveState } from '../live/live-context';
import { cancelAutoCapture } from '../live/screenshots';
import './layers.css';

/** It only shows the time that is left: the core takes the picture, and then calls the card off. */
export function AutoCaptureCountdown() {
  const live = useLive();
  const countdown = useLiveState((state) => state.countdown);
  if (!countdown) return null;
  const { requestId, matchedPhrase, countdownMs, startedAtMs } = countdown;
  return (
    <div className="qv-floating-band" data-layer="countdown">
      <div className="qv-countdown-card qv-floating-solid" role="status">
        <CountdownRing key={requestId} totalMs={countdownMs} endsAtMs={startedAtMs + countdownMs} />
        <div>
          <strong>{t('floating.autoCapture.title')}</strong>
          <small title={matchedPhrase}>
            {t('floating.autoCapture.matched', { matchedPhrase })}
          </small>
        </div>
        <Button size="small" onClick={() => cancelAutoCapture(live)}>
          {t('common.cancel')}
        </Button>
      </div>
    </div>
  );
}

function CountdownRing({ totalMs, endsAtMs }: { totalMs: number; endsAtMs: number }) {
  const { clock } = useLive();
  const [leftMs, setLeftMs] = useState(totalMs);
  useEffect(() => {
    let frame = requestAnimationFrame(function draw() {
      const left = Math.max(0, endsAtMs - clock.now());
      setLeftMs(left);
      if (left > 0) frame = requestAnimationFrame(draw);
    });
    return () => cancelAnimationFrame(frame);
  }, [clock, endsAtMs]);

  const circle = { cx: 17, cy: 17, r: 14, pathLength: totalMs };
  return (
    <svg width={34} height={34} aria-hidden="true">
      <circle {...circle} />
      <circle {...circle} strokeDasharray={totalMs} strokeDashoffset={leftMs} />
      <text x={17} y={17}>
        {(Math.ceil(leftMs / 100) / 10).toFixed(1)}
      </text>
    </svg>
  );
}
