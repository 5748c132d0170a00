import { afterEach, describe, expect, expectTypeOf, it } from 'vitest';
import { CATALOGS } from '../locales/index';
import { createDesktopI18n, i18n, resolveLocale, setLocale, type TextKey, t } from './i18n';

describe('looking a text up', () => {
  it.each<[string, string, string]>([
    ['puts a value in', t('system.menu.about', { name: 'Quorvel 栖答' }), '关于 Quorvel 栖答'],
    ['asks for no plural', t('practice.countLine', { count: 1, minutes: 3 }), '1 题 · 约 3 分钟'],
    [
      'leaves markup and our own signs in a value alone',
      t('resume.deleteBaseTitle', { fileName: '<b>$& {{n}} $t(common.cancel).pdf' }),
      '删除「<b>$& {{n}} $t(common.cancel).pdf」？',
    ],
  ])('%s', (_, shown, expected) => {
    expect(shown).toBe(expected);
  });

  it('shows the Chinese text where English has none', () => {
    const english = createDesktopI18n(CATALOGS, 'en');

    expect(english.t('common.aigc.label')).toBe('AI-generated');
    expect(english.t('interview.config.started')).toBe('面试已开始');
  });

  it('lets code name texts only, neither groups nor unknown keys', () => {
    expectTypeOf<'system.menu.about'>().toExtend<TextKey>();
    expectTypeOf<'system.menu'>().not.toExtend<TextKey>();
    expectTypeOf<'system.menu.abuot'>().not.toExtend<TextKey>();
  });
});

describe('the locale', () => {
  afterEach(() => setLocale('zh-CN'));

  it('is Chinese unless a supported one is named exactly', () => {
    expect(['en', 'zh-CN', 'EN', 'en-US', 'zh', 7, undefined].map(resolveLocale)).toEqual([
      'en',
      ...Array(6).fill('zh-CN'),
    ]);
  });

  it('can be switched while the application runs', async () => {
    expect(await setLocale('en')).toBe('en');
    expect(t('common.aigc.label')).toBe('AI-generated');

    expect(await setLocale('fr')).toBe('zh-CN');
    expect(i18n.language).toBe('zh-CN');
    expect(t('common.aigc.label')).toBe('AI 生成');
  });
});
