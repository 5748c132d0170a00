import {
  hasQuestionEnd,
  isMostlyKnown,
  type LanguageRules,
  oneOf,
  type QuestionScore,
  type ScoreReason,
} from './language-rules';
import { foldedText } from './text-measures';

const beginsWith = (phrase: string) => new RegExp(`^${phrase}\\b`, 'i');

const EN_WORD = /[a-z]+(?:['’][a-z]+)?/gi;

const LEAD_IN = oneOf(
  'um+|uh+|er+|hmm+|so|and|but|okay|ok|alright|all right',
  'well|now|then|right|great|cool|sure|yeah|yes',
  '(?:first|next|last) question',
  'to (?:start|begin|kick (?:things|this|us) off)(?: with| off)?',
);
const EN_LEAD = new RegExp(`^(?:${LEAD_IN}\\b[\\s,，.…-]*)+`, 'i');

const AUXILIARY = oneOf(
  'can|could|would|will|do|does|did|have|has|had|is|are|was|were|should|shall|may|might|must',
);
const SUBJECT = oneOf(
  'you|we|i|they|he|she|it|this|that|these|those|there|your|someone|anyone|one',
);
/** In the word order of many learners: "How we can sort a map". "How we can help is…" explains. */
const asLearnersAsk = (asking: string, verb: string) =>
  `(?:if .*, )?(?:${asking}) (?:i|we) ${verb}(?!(?: \\w+){0,2} (?:is|was)\\b)`;
/** "What we do is" and "When you join us" begin an explanation. */
const EN_WH = beginsWith(
  oneOf(
    '(?:what|how|why|where|which|who|whom|whose)(?! (?:i|we)\\b)',
    `when(?! (?:an?|the|${SUBJECT})\\b)`,
    asLearnersAsk('how|why', '(?:can|should|need|use) \\w+'),
  ),
);
/**
 * For the server to tell: "How we handle errors" asks, or ends "I'll show you…" after a breath,
 * "Imagine I'm a customer" is all that is asked, or begins a case, and "Merge k lists" is an exercise,
 * unlike "Merge requests are reviewed".
 */
const EN_UNSURE = beginsWith(
  oneOf(
    asLearnersAsk('what|how|why|when|where|who', '\\w+'),
    'imagine|suppose|given(?! that)|merge|count|return|sort(?! of)|remove|delete',
  ),
);
/** With a verb, which "So did I" lacks. */
const EN_AUX = beginsWith(`${AUXILIARY}\\s+${SUBJECT}\\s+\\w+`);
/**
 * Behind what comes before it: "If you joined us, what would you change?", but not "Let me tell you
 * what is this role about", "our team, which is one of the biggest" or "a, how do you say, workshop".
 * Nor "Not only will you write code", "Only then can you leave", "The next steps are you meet us"
 * and, where a recogniser sets no commas, "As you can you will see" or "They are you know small".
 */
const EN_LATE_QUESTION = new RegExp(
  oneOf(
    '(?<!\\b(?:tell|explain to) you )\\b(?!how do you say)' +
      '(?:what|how(?: (?:big|far|long|much|often|soon|well))?|why|when|where)' +
      `(?:['’]s| ${AUXILIARY}) (?:the|${SUBJECT})\\b`,
    '\\b(?:do|did|would) you (?!say)\\w|\\bhave you ever\\b|\\b(?:is|are) there any',
    '(?<!(?:\\b(?:i|you|we|they|what|how|only)|^only(?: \\w+){1,4}) )' +
      '\\b(?:can|could|will|(?<!s )(?:are|were)) you (?!(?:know|hear)\\b)\\w',
  ),
  'i',
);
const EN_ANY = beginsWith('any(?:thing else| other| questions?)(?!.*,)');

const SOFTENER = oneOf(
  'please|now|first|next|then|finally|go ahead and|feel free to|could you please|try to',
);
const REQUEST = oneOf(
  '(?:tell|show) (?:me|us)|give (?:me|us)(?! (?:a|one) (?:sec|min|moment))',
  '(?:walk|talk|take|run) (?:me|us) through',
  'explain|describe|share|talk about|introduce|elaborate|expand on|go over|go through',
  'implement|write|reverse|find|calculate|estimate|sketch|draw|optimize|debug|solve',
  'given (?:an?|two)(?!.* would\\b)|merge two|(?:count|return|sort) the|check (?:if|whether)(?! you)',
  'compare|contrast|design|define|summarize|list|name|analy[sz]e',
  'rate (?:your|yourself)|sell me|convince me|(?:pick|choose) (?:one|an?|any|your)',
  "let's talk about|let us talk about|let's discuss",
  "(?:what )?(?:(?:i|we)(?:['’]d| would) like|i want) you to",
  // Alone it only gives the reason for a question.
  "i(?:['’]m| am) (?:just )?(?:curious|wondering)(?!\\W*(?:$|because\\b|that['’]s all\\b))",
  'help me understand',
);
/** Behind an answer or a name: "Nice to meet you, James, so tell me a bit about yourself". */
const ADDRESSED_REQUEST = `[^.?!;]{1,40}[,，] ?(?:(?:so|and|now|then|please) ){0,2}${oneOf(
  'tell me (?:(?:a|little|bit|more) ){0,3}(?:about|your|why)',
  '(?:walk|talk|take) me through',
)}`;
const EN_IMPERATIVE = beginsWith(oneOf(`(?:${SOFTENER}[\\s,]+)*${REQUEST}`, ADDRESSED_REQUEST));
/** Anywhere, since it often follows the reason: "You led a team, and I want to understand how". */
const EN_WISH =
  /\bi(?: want|(?:['’]d| would) (?:like|love)) to (?:hear|know|understand) (?!from|for)/i;
const EN_FOR_EVERYBODY = new RegExp(
  oneOf(
    '\\b(?:about|introduce) yourself\\b(?<!\\b(?:what|how)\\b[^.?!]*)',
    '\\bquestions (?:do you have )?for (?:me|us)\\b',
    '\\bany (?:\\w+ )?questions(?: from your (?:side|end))?\\W*$',
    "\\banything (?:else )?you(?:['’]d| would) like to (?:ask|know)(?: me| us)?\\W*$",
  ),
  'i',
);

const EN_SELF_OR_GREETING = beginsWith(
  oneOf(
    'hi|hello|hey|good (?:morning|afternoon|evening)|(?:nice|great|good) to (?:meet|see)',
    "thanks?(?: you)? for|thank you|let me|i'm|i am|i'll|i will|i've",
    "we're|we are|we'll|we will|we've|our|my|this is|here's|see you",
  ),
);

/** As they read without spaces and apostrophes. */
const EN_FILLERS = new RegExp(
  `^${oneOf(
    'okay|ok|right|sure|yes|yeah|yep|yup|mm|mhm|uhhuh|hmm|gotit|isee|cool|great|nice|perfect|good',
    'thanks|thankyou|makessense|thatmakessense|soundsgood|alright|allright',
    'interesting|thatsinteresting|awesome|understood|fair|fairenough',
  )}$`,
);

const CONNECTOR = oneOf(
  'and|or|but|so|because|then|also|with|for|to|of|in|on|at|the|a|an|like|about|if|when|which',
);
const EN_CONNECTOR_TAIL = new RegExp(`\\b${CONNECTOR}$`, 'i');
const EN_CONTINUE_HEAD = beginsWith(
  oneOf(
    'and|also|plus|for example|for instance|like|specifically|in particular',
    'especially|or|then|with|including',
  ),
);
const EN_SUPPLEMENT_HEAD = beginsWith(
  oneOf(
    'i mean|what i mean is|i meant|to clarify|in other words|sorry|let me rephrase',
    'to be (?:more )?specific|more specifically|actually,? i meant|rather',
  ),
);

/** A remark this short after a question narrows it down rather than starting another. */
const MAX_AFTERTHOUGHT_WORDS = 4;
const MIN_ADDRESSED_WORDS = 4;

function words(text: string): string[] {
  return text.toLowerCase().match(EN_WORD) ?? [];
}

export function withoutLeadIns(text: string): string {
  return text.replace(EN_LEAD, '').trim();
}

function clauses(text: string): string[] {
  return text
    .split(/(?<=[.?!;])\s+|(?<=[。？！])/)
    .map(withoutLeadIns)
    .filter(Boolean);
}

function cueOf(clause: string): 'interrogative' | 'imperative' | undefined {
  const asks = [EN_WH, EN_AUX, EN_LATE_QUESTION, EN_ANY].some((pattern) => pattern.test(clause));
  if (asks) return 'interrogative';
  return EN_IMPERATIVE.test(clause) || EN_WISH.test(clause) ? 'imperative' : undefined;
}

function addressesListener(clause: string): boolean {
  return (
    /\byour?\b/i.test(clause) &&
    !EN_SELF_OR_GREETING.test(clause) &&
    !/\b(?:thanks|thank you)\b/i.test(clause)
  );
}

function score(text: string): QuestionScore {
  const wordCount = words(text).length;
  const asked = hasQuestionEnd(text);
  const reasons: ScoreReason[] = clauses(text).flatMap((clause) => cueOf(clause) ?? []);
  const strong =
    reasons.length > 0 || (asked && (wordCount >= 2 || EN_WH.test(withoutLeadIns(text))));
  if (asked) reasons.push('question-mark');

  if (strong && (wordCount >= 2 || asked)) return { level: 'STRONG', reasons };
  const mayAsk = clauses(text).some(
    (clause) => EN_UNSURE.test(clause) || addressesListener(clause),
  );
  if (wordCount >= MIN_ADDRESSED_WORDS && mayAsk)
    return { level: 'WEAK', reasons: ['second-person'] };
  return { level: 'NONE', reasons };
}

export const englishRules: LanguageRules = {
  // A word says about as much as two Chinese characters.
  length: (text) => words(text).length * 2,
  isFiller: (text) => EN_FILLERS.test(foldedText(text)),
  score,
  endsOnConnector: (body) => EN_CONNECTOR_TAIL.test(body.trim()),

  continues(text) {
    const head = withoutLeadIns(text);
    if (EN_CONTINUE_HEAD.test(text) || EN_CONTINUE_HEAD.test(head)) return true;
    return words(text).length <= MAX_AFTERTHOUGHT_WORDS && !cueOf(head) && !hasQuestionEnd(text);
  },

  supplements(text, question) {
    const head = withoutLeadIns(text);
    if (EN_SUPPLEMENT_HEAD.test(text) || EN_SUPPLEMENT_HEAD.test(head)) return true;
    return !cueOf(head) && isMostlyKnown(words(text), words(question));
  },

  isForEverybody: (text) => EN_FOR_EVERYBODY.test(text),

  isOpenRequest(text) {
    const all = clauses(text);
    return (
      cueOf(all[0] ?? '') === 'imperative' &&
      !/\b(?:yourself|your background)\b/i.test(text) &&
      !all.some((clause) => cueOf(clause) === 'interrogative') &&
      !hasQuestionEnd(text)
    );
  },
};
