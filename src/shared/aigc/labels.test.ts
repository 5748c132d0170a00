import { expect, test, vi } from 'vitest';
import { copyAiGenerated, withAiSuffix } from './clipboard';
import { AIGC_KEYS, aigcMetadata, isUnifiedSocialCreditCode } from './metadata';

test.each([
  ['答案\n', '答案\n\n（以上内容由 AI 生成）'],
  ['Done. (The above content is AI-generated.)  ', 'Done. (The above content is AI-generated.)  '],
  ['   ', '   '],
])('%j is copied as %j', (text, copied) => {
  expect(withAiSuffix(text)).toBe(copied);
});

test('a clipboard that refuses is told, not thrown', async () => {
  expect(await copyAiGenerated('答案', () => Promise.reject(new Error('denied')))).toBe(false);
});

test('a producer code that no label can hold is left out, with one warning', () => {
  const warned = vi.spyOn(console, 'error').mockImplementation(() => {});
  const label = aigcMetadata('', ' ABC ');
  expect(Object.keys(label)).toEqual(AIGC_KEYS);
  expect(Object.values(label)).toEqual(['1', 'ABC', '', '', 'ABC', '', '']);
  expect(Object.values(aigcMetadata('编号', 'A B'))).toEqual(['1', '', '', '', '', '', '']);
  aigcMetadata();
  expect(warned).toHaveBeenCalledOnce();
});

test('a credit code has 18 places and no letter that looks like a digit', () => {
  const codes = ['91330100MA2B0X7K4Y', '91330100MA2B0X7K4', '91330100MA2BOX7K4Y'];
  expect(codes.map(isUnifiedSocialCreditCode)).toEqual([true, false, false]);
});
