/*
 * Draws the side panel that presents the product beside the sign-in: name, slogan, a short list of
 * features and the mascot. It takes no props and holds no state.
 */
import { AudioOutlined, EyeOutlined, ThunderboltOutlined } from '@ant-design/icons';
import type { ComponentType } from 'react';
import { type TextKey, t } from '#shared/text/i18n';
import { BRAND_SLOGAN } from '../frame/brand-slogan';
import { KoiMascot } from '../frame/widgets/koi-mascot';
import { LogoMark } from '../frame/widgets/logo-mark';
import './brand-panel.css';

/**
 * Each text key also serves as the React key of its list item, so no text may appear twice. The
 * icons are decoration and are hidden from screen readers.
 */
const LOGIN_FEATURES: readonly [text: TextKey, icon: ComponentType<{ 'aria-hidden': true }>][] = [
  ['layout.auth.featureRecognize', AudioOutlined],
  ['layout.auth.featureAnswer', ThunderboltOutlined],
  ['layout.auth.featureReading', EyeOutlined],
];

/** What the product is, for who is about to sign in. */
export function BrandPanel() {
  // The icon is unpacked as `Icon` with a capital, since JSX takes a lower-case tag for an HTML
  // element.
  return (
    <aside className="qv-brand">
      <div className="qv-brand-name">
        <LogoMark size={56} />
        <div>
          <h1>{t('layout.auth.brand')}</h1>
          <p>{t('layout.auth.tagline')}</p>
        </div>
      </div>
      <p className="qv-brand-slogan">{BRAND_SLOGAN}</p>
      <p>陪每一条咸鱼，准备好每一场面试</p>
      <ul>
        {LOGIN_FEATURES.map(([text, Icon]) => (
          <li key={text}>
            <Icon aria-hidden />
            {t(text)}
          </li>
        ))}
      </ul>
      <div className="qv-brand-scene">
        <KoiMascot state="acheng" size={168} motion="swim" />
      </div>
    </aside>
  );
}
