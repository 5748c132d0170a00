/** "React（Hooks、Redux）" is a word with a note. */
const NOTE = /[(（][^()（）]*[)）]/g;

/** "熟练使用：" may stand in a line of its own. */
const DOUBLED = /(?<=[：:，,；;。、])、/g;

/** Words share one line. Sentences, as most people write them, would become one block in it. */
export function skillLines(skills: string[]): string[] {
  if (skills.filter(isSentence).length > skills.length / 2) return skills;
  return skills.length > 0 ? [skills.join('、').replace(DOUBLED, '')] : [];
}

function isSentence(skill: string): boolean {
  if (/[，,、；;。]/.test(skill.replace(NOTE, ''))) return true;
  const characters = skill.match(/\p{Script=Han}/gu) ?? [];
  const words = skill.match(/\w[\w.+#-]*/g) ?? [];
  // A word of English says as much as two characters. "微信小程序开发与运营" is no sentence yet.
  return characters.length + 2 * words.length > 10;
}
