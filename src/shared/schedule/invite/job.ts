/** "面试官：产品经理王芳" names nobody's job but hers. */
const PEOPLE = /(?:面试官[\s:是为]|联系人|汇报)[^,。;\n]*/g;
const BRACKETS = /\([^()]*\)|\[[^[\]]*\]|【[^【】]*】/g;
const MARKS = /[\s:"'“”「」『』《》【】]/g;

/** Of the jobs at one company, the one that a letter names: the longest such name, else the first. */
export function invitedJob<Job extends { position: string }>(
  letter: string,
  jobs: readonly Job[],
): Job | undefined {
  const text = plain(letter, PEOPLE);
  const namedLength = ({ position }: Job): number => {
    const name = plain(position, BRACKETS);
    // "HR面试" and "测试设备" name no job.
    const ways =
      name.length > 2
        ? [name]
        : [`${name}岗`, `${name}职位`, `${name}一职`, `位${name}`, `应聘${name}`];
    return ways.some((way) => text.includes(way)) ? name.length : 0;
  };
  return [...jobs].sort((a, b) => namedLength(b) - namedLength(a))[0];
}

function plain(text: string, without: RegExp): string {
  const rest = text.normalize('NFKC').replace(without, '');
  return rest.toLowerCase().replace(MARKS, '');
}
