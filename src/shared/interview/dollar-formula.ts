/** Two dollars in one line. An escaped one belongs to what they enclose: "$P = \$50$". */
const DOLLARS = /(?<![\\$])\$((?:\\.|[^\\\n$])+)\$/y;
/** Only formulas hold one. */
const TEX_WORD = /\\[A-Za-z][a-z]/;
/** What looks like one may stand between two names: "$HOME\bin 和 $env:TEMP". */
const NAMES = /\$[A-Za-z]{2}[^$\n{]*(?:\$[A-Za-z{]|[ ，、；;:]\$$)/y;

/** What else begins with a dollar, and has another one in its line. */
const OTHERS = {
  name: /\$(?!(?:[A-Z]+|[a-z]{2})(?:_\w)?\$)\(?[A-Za-z]{2}[\w.]*\)?\$/y, // "$user_id$", not "$dp$"
  variables: /\$(?![_^])[^$\n]*(?<!\\)\$(?!th\b)[\w{]/y, // "$HOME/bin:$PATH"
  command: /\$(?:\S[^$\n]* | [^$\n]*\S)\$/y, // "echo $USER $SHELL"
  amounts: /(?<=\d ?)\$ ?[-+~] ?[\d.,]+ ?\$/y, // "5 $ - 10 $"
  pattern: /\$\|[^|$\n]*\$/y, // "^a$|^b$"
  cells: /\$(?= )[^$\n]* \| /y, // "| $ 49 | $ 499 |"
  chinese: /\$(?![^$\n]*=)[^$\n]*[\u2E80-\u9FFF]/y, // "$user_id 是 8万$", not "$利润 = 收入 - 成本$"
  sentence: /\$[^$\n]*[，。；：！？]/y, // "a=$5，b=10$"
  english: /\$[^$\n]*(?:[A-Za-z]{2} [A-Za-z]{2}| [a-z]{2,}[ ,])/y, // "$5 a day, or 10$"
  patternEnds: /\$ ?(?![\p{L}\d\\([{|+^_ -])/uy, // "(a$)|(b$)"
  unfinished: /\$[^$\n]*(?<![\p{L}\d)）\]}|'!%* \\]|\^[+-]) ?\$/uy, // "$5/月、$10/月" before the 10 is there
};

/** The formula between single dollars that begins here, if it can be nothing else. */
export function dollarFormulaAt(text: string, at: number): string | undefined {
  const matchAt = (pattern: RegExp): RegExpExecArray | null => {
    pattern.lastIndex = at;
    return pattern.exec(text);
  };
  const formula = matchAt(DOLLARS)?.[1];
  if (!formula || (TEX_WORD.test(formula) && !matchAt(NAMES))) return formula;
  return Object.values(OTHERS).some(matchAt) ? undefined : formula;
}
