/** "React（Hooks、Redux）" is a word with a note. */
const NOTE = /[(（][^()（）]*[)）]/g;

/** "熟练使用：" may stand in a line of its own. */
const DOUBLED = /(?<=[：:，,；;。、])、/g;

/** "Office（Word" was cut within its note. */
const OPEN = /[(（][^)）]*$/;

/** Short, but whole: "了解 Kafka 的原理", "2. 基本掌握 SQL", "有驾照", "英语六级", "前端：Vue", "文笔好". */
const ITEM =
  /熟|精通|掌握|了解|擅长|善于|^(?:[能有具持]|会(?![计话议员]))|[二四六八]级$|[师强好]$|[：:]/;

/** Words share one line. Sentences, as most people write them, would become one block in it. */
export function skillLines(skills: string[]): string[] {
  if (skills.filter(isSentence).length > skills.length / 2) return rejoined(skills);
  return skills.length > 0 ? [skills.join('、').replace(DOUBLED, '')] : [];
}

/**
 * The server cuts a tailored list at each "、", also within "了解 C++、Go 等语言". Few Chinese lists do
 * without that mark: where it is missing, "Go 等语言" shares a line with what it was cut from.
 */
function rejoined(skills: string[]): string[] {
  if (skills.join('').includes('、')) return skills;
  const lines: string[] = [];
  for (const skill of skills) {
    const before = lines.at(-1) ?? '';
    const wasCut = OPEN.test(before) || (mayGoOn(before) && isRest(skill));
    if (wasCut) lines.splice(-1, 1, `${before}、${skill}`.replace(DOUBLED, ''));
    else lines.push(skill);
  }
  return lines;
}

/** Only Chinese lines name things with "、", and each in a few words: "有三年经验，了解 C++". */
function mayGoOn(line: string): boolean {
  return /\p{Script=Han}/u.test(line) && !isSentence(line.replace(/^.*[，,、]/, ''));
}

function isRest(skill: string): boolean {
  const words = skill.replace(/[；;。]$/, '');
  return !ITEM.test(words) && !isSentence(words);
}

function isSentence(skill: string): boolean {
  if (/[，,、；;。]/.test(skill.replace(NOTE, ''))) return true;
  const characters = skill.match(/\p{Script=Han}/gu) ?? [];
  const words = skill.match(/\w[\w.+#-]*/g) ?? [];
  // A word of English says as much as two characters. "微信小程序开发与运营" is no sentence yet.
  return characters.length + 2 * words.length > 10;
}
