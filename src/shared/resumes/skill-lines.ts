/** "React（Hooks、Redux）" is a word with a note. */
const NOTE = /[(（][^()（）]*[)）]/g;

/** "熟练使用：" may stand in a line of its own. */
const DOUBLED = /(?<=[：:，,；;。、])、/g;

/**
 * "Office（Word" breaks off within a note, which "Excel）" ends, and "Go 等语言" ends a row of languages.
 * "熟悉 Go 等语言" is whole, and "Python 等级考试" an exam.
 */
const TORN = /[(（][^()（）]*$|^[^(（]*\p{L}{2}[)）]|^[\w.+#-]+( [\w.+#-]+)? ?等(?!级)/u;

/**
 * Words share one line. Sentences, as most people write them, would become one block in it, and so would what
 * somebody says of themselves below their skills.
 */
export function skillLines(skills: string[]): string[] {
  const end = skills.findLastIndex((one) => !/[。.]$/.test(one)) + 1;
  const said = skills.slice(end);
  // "PPT。" alone may be the end of one that was cut.
  const areWhole = isSentence(said.join('').slice(0, -1)) && !wereCut(said);
  return areWhole ? [...listed(skills.slice(0, end)), ...said] : listed(skills);
}

function listed(skills: string[]): string[] {
  const areSentences = skills.filter(isSentence).length > skills.length / 2;
  if (skills.length === 0 || (areSentences && !wereCut(skills))) return skills;
  return [skills.join('、').replace(DOUBLED, '')];
}

/**
 * The server cuts a tailored list at each "、", also within "了解 C++、Go 等语言". In one line, the pieces
 * read as they were written.
 */
function wereCut(skills: string[]): boolean {
  const isTorn = skills.some((skill) => TORN.test(skill.replace(NOTE, '')));
  return isTorn && !skills.join('').includes('、');
}

function isSentence(skill: string): boolean {
  if (/[，,、；;。]/.test(skill.replace(NOTE, ''))) return true;
  const characters = skill.match(/\p{Script=Han}/gu) ?? [];
  const words = skill.match(/\w[\w.+#-]*/g) ?? [];
  // A word of English says as much as two characters. "微信小程序开发与运营" is no sentence yet.
  return characters.length + 2 * words.length > 10;
}
