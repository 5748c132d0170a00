import { Button } from 'antd';
import { type ReactNode, useId } from 'react';
import {
  APPEARANCE_LIMITS,
  type Appearance,
  backgroundOpacityLimits,
  defaultAppearanceFor,
  type Range,
} from '#shared/prefs/appearance';
import { resolveFloatingThemeMode } from '#shared/prefs/theme-mode';
import { t } from '#shared/text/i18n';
import { core } from '../../frame/bridge';
import { THEME_PALETTE } from '../../frame/theme/palette';
import { hexToRgbTriplet } from '../../frame/theme/stylesheet';
import { useSystemIsDark } from '../../frame/theme/theme-runtime';
import { FONT_FAMILIES } from '../../frame/theme/tokens';
import { List } from '../../frame/widgets/list';
import { ChoiceRow, SliderRow, SwitchRow } from '../rows';
import { usePreferences } from '../use-preferences';

const FIXED_THEMES = { dark: 'settings.themeDark', light: 'settings.themeLight' } as const;
const APP_THEMES = { system: 'settings.themeSystem', ...FIXED_THEMES } as const;
const FLOATING_THEMES = { app: 'settings.reading.themeFollowApp', ...FIXED_THEMES } as const;
const FONTS = {
  unified: 'settings.fontSans',
  system: 'settings.fontSystem',
  serif: 'settings.fontSerif',
} as const;

const percent = (hundredths: number): string => `${hundredths}%`;

/** A slider moves in whole steps, so a fraction is shown to it in hundredths. */
function inHundredths(value: number, { min, max }: Range, onChange: (value: number) => void) {
  return {
    value: Math.round(value * 100),
    min: Math.round(min * 100),
    max: Math.round(max * 100),
    onChange: (hundredths: number) => onChange(hundredths / 100),
  };
}

export function AppearanceTab({ extra }: { extra: ReactNode }) {
  const [appearance, change] = usePreferences('appearance');
  return (
    <>
      <Editor title={t('settings.appearance.title')} note={t('settings.appearance.desc')}>
        <List>
          <ChoiceRow
            title={t('settings.appearance.theme')}
            labels={APP_THEMES}
            value={appearance.appTheme}
            onChange={(appTheme) => change({ appTheme })}
          />
          <ChoiceRow
            title={t('settings.appearance.font')}
            labels={FONTS}
            value={appearance.appFontFamily}
            onChange={(appFontFamily) => change({ appFontFamily })}
          />
        </List>
      </Editor>
      <Editor title={t('settings.reading.title')} note={t('settings.reading.desc')}>
        <ReadingComfortEditor />
      </Editor>
      <List>
        <SwitchRow
          title={t('settings.appearance.alwaysOnTop')}
          detail={t('settings.appearance.alwaysOnTopDesc')}
          value={appearance.alwaysOnTop}
          onChange={(alwaysOnTop) => change({ alwaysOnTop })}
        />
        {extra}
      </List>
    </>
  );
}

function Editor({ title, note, children }: { title: string; note: string; children: ReactNode }) {
  const titleId = useId();
  return (
    <section className="qv-appearance" aria-labelledby={titleId}>
      <h3 id={titleId}>{title}</h3>
      <p>{note}</p>
      {children}
    </section>
  );
}

function ReadingComfortEditor() {
  const [appearance, change] = usePreferences('appearance');
  const { platform } = core();

  function reset(): void {
    const { floatingTheme, backgroundOpacity, brightness, fontFamily, fontSize, lineHeight } =
      defaultAppearanceFor(platform);
    void change({ floatingTheme, backgroundOpacity, brightness, fontFamily, fontSize, lineHeight });
  }

  return (
    <div className="qv-reading">
      <List>
        <ChoiceRow
          title={t('settings.reading.theme')}
          labels={FLOATING_THEMES}
          value={appearance.floatingTheme}
          onChange={(floatingTheme) => change({ floatingTheme })}
        />
        <SliderRow
          title={t('settings.reading.opacity')}
          format={percent}
          {...inHundredths(
            appearance.backgroundOpacity,
            backgroundOpacityLimits(platform),
            (backgroundOpacity) => change({ backgroundOpacity }),
          )}
        />
        <SliderRow
          title={t('settings.reading.brightness')}
          format={percent}
          {...inHundredths(appearance.brightness, APPEARANCE_LIMITS.brightness, (brightness) =>
            change({ brightness }),
          )}
        />
        <ChoiceRow
          title={t('settings.reading.font')}
          labels={FONTS}
          value={appearance.fontFamily}
          onChange={(fontFamily) => change({ fontFamily })}
        />
        <SliderRow
          title={t('settings.reading.fontSize')}
          {...APPEARANCE_LIMITS.fontSize}
          value={appearance.fontSize}
          onChange={(fontSize) => change({ fontSize })}
        />
        <SliderRow
          title={t('settings.reading.lineHeight')}
          step={5}
          format={(hundredths) => (hundredths / 100).toFixed(2)}
          {...inHundredths(appearance.lineHeight, APPEARANCE_LIMITS.lineHeight, (lineHeight) =>
            change({ lineHeight }),
          )}
        />
      </List>
      <div className="qv-reading-aside">
        <ReadingPreview appearance={appearance} />
        <Button size="small" onClick={reset}>
          {t('settings.resetDefault')}
        </Button>
      </div>
    </div>
  );
}

/** A piece of the floating window. It has a theme of its own, whatever the page around it has. */
function ReadingPreview({ appearance }: { appearance: Appearance }) {
  const { backgroundOpacity, brightness, fontFamily, fontSize, lineHeight } = appearance;
  const colours = THEME_PALETTE[resolveFloatingThemeMode(appearance, useSystemIsDark())];
  return (
    <figure className="qv-reading-preview" aria-label={t('settings.reading.preview')}>
      <div
        style={{
          color: colours.text,
          background: `rgb(${hexToRgbTriplet(colours.surface)} / ${backgroundOpacity})`,
          borderColor: colours.lineStrong,
          filter: brightness < 1 ? `brightness(${brightness})` : undefined,
          fontFamily: FONT_FAMILIES[fontFamily],
          fontSize,
          lineHeight,
        }}
      >
        <small style={{ color: colours.muted }}>{t('settings.reading.previewQuestion')}</small>
        {'① '}
        <b style={{ color: colours.textStrong }}>{t('settings.reading.previewAnswerHead')}</b>
        {t('settings.reading.previewAnswerTail')}
      </div>
    </figure>
  );
}
