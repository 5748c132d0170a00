/** Up to a full stop. "其他：Git、Docker" is a row of skills. */
const SAID = /^\P{L}*其他：(?=.*[。.]$)/u;

/** "React（Hooks、Redux）" is a word with a note. */
const NOTE = /[(（][^()（）]*[)）]/g;

/** "熟练使用：" may stand in a line of its own. */
const DOUBLED = /(?<=[：:，,；;。、])、/g;

/** Words share one line. Sentences, as most people write them, would become one block in it. */
export function skillLines(all: string[]): string[] {
  const { skills, said } = partSkills(all);
  const areSentences = skills.filter(isSentence).length > skills.length / 2;
  return withSaid(areSentences ? skills : [inOneLine(skills)], said);
}

/**
 * Tells skills from what somebody says of themselves: "其他：做事细致，遇事不慌。" This goes on to the last full
 * stop, since printed text may be broken behind any of them.
 */
export function partSkills(all: string[]): { skills: string[]; said: string } {
  const from = all.findLastIndex((one) => SAID.test(one));
  const length = all.findLastIndex((one) => /[。.]$/.test(one)) + 1 - from;
  if (from < 0) return { skills: all, said: '' };
  const said = inOneLine(all.slice(from, from + length)).replace(SAID, '');
  return { skills: all.toSpliced(from, length), said };
}

/** In one last entry, with one label. */
export function withSaid(skills: string[], said: string): string[] {
  return [...skills, said && `其他：${said.replaceAll('其他：', '')}`].filter(Boolean);
}

function inOneLine(pieces: string[]): string {
  return pieces.join('、').replaceAll('.、', '. ').replace(DOUBLED, '');
}

function isSentence(skill: string): boolean {
  if (/[，,、；;。]/.test(skill.replace(NOTE, ''))) return true;
  // A word of English says as much as two characters. "微信小程序开发与运营" is no sentence yet.
  return skill.replace(/\w[\w.+#-]*/g, '单词').replace(/\P{Script=Han}/gu, '').length > 10;
}
