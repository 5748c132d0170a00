import {
  hasQuestionEnd,
  isMostlyKnown,
  type LanguageRules,
  oneOf,
  type QuestionScore,
  type ScoreReason,
} from './language-rules';
import { foldedText } from './text-measures';

const beginsWith = (...phrases: string[]) => new RegExp(`^${oneOf(...phrases)}\\b`, 'i');
const anywhere = (...phrases: string[]) => new RegExp(oneOf(...phrases), 'i');
/** What may not follow. Beside each entry stands a remark that would be taken for a question. */
const unless = (...phrases: string[]) => `(?! ${oneOf(...phrases)}\\b)`;

const EN_WORD = /[a-z]+(?:['’][a-z]+)?/gi;

const LEAD_IN = oneOf(
  'um+|uh+|er+|hmm+|so|and|but|okay|ok|alright|all right|well|now|then|also',
  'right|great|cool|sure|yeah|yes|perfect|excellent',
  '(?:first|next|last|another|quick) (?:question|one)|question (?:one|two|three|four|five)',
  'to (?:start|begin|kick (?:things|this|us) off)(?: with| off)?',
  '\\w{2,}(?:al|ct|gh|nt|st|te|us)ly', // Roughly, honestly, specifically
);
const EN_LEAD = new RegExp(`^(?:${LEAD_IN}\\b[\\s,，.…-]*)+`, 'i');

const AUXILIARY = oneOf(
  'can|could|would|will|do|does|did|have|has|had|is|are|was|were|should|shall|may|might|must',
);
const PRONOUN = 'you|we|i|they|he|she|it|this|that|these|those|there|your|someone|anyone|one';
const NOUN_BEGINS = 'the|an?|my|our|any|all|every|some|most|two|people|children|anybody|somebody';

const PREPOSITION = oneOf(
  'in|on|at|as|by|of|for|from|to|under|over|with|without|between|about|besides|outside',
  'after|before|until|since|during|within|among|throughout',
);

/** In the word order of many learners: "How we can sort a map". "How we can help is…" explains. */
const asLearnersAsk = (asking: string, verb: string) =>
  `(?:if .*, )?(?:${asking}) (?:i|we) ${verb}(?!(?: \\w+){0,2} (?:is|was)\\b)`;
/** "What you see here is our dashboard", "How it works is you get a ticket" */
const EXPLAINED = '(?:you|they|he|she|it|people|the \\w+) \\w+(?: \\w+){0,3} (?:is|was) \\w+';
const ASKING_WORD = oneOf(
  `what${unless(
    'an?', // What a nice office
    'i|we', // What we do is live feedback
    EXPLAINED,
    // What makes us different is the service
    '(?:makes|sets|matters|helps|helped)(?: to)? (?:us|me)(?: \\w+)? (?:is|was)',
    '(?:counts|matters|follows|(?:comes|happens) next|happened) (?:is|was)', // What counts is the result
  )}`,
  `how${unless(
    'i|we', // How we handle errors
    EXPLAINED,
    '(?:nice|lovely|funny|interesting)$', // How nice
  )}`,
  `why${unless('i|we')}`, // Why I ask is that we travel
  `which${unless(
    'i|we', // Which we fixed last week
    '(?:is|was)(?! (?:more|the|your|it|\\w+er)\\b)', // Which is why I'm asking
    'means|\\w+s (?:me|us)', // Which brings me to the next point
  )}`,
  'who|whom|whose',
  `(?:when|where)(?=\\W*$|['’]s| (?:to|in|(?:(?:else|exactly|all|last) )?${AUXILIARY})\\b)`,
  asLearnersAsk('how|why', '(?:can|should|use|need) \\w+'),
  `(?:${PREPOSITION}|like|compared to) ${oneOf(
    `what${unless('i|we|you|he|she|it|they')}`, // From what I hear
    'which|whom|how (?:much|many|long|far|often)',
  )}`,
);
const EN_WH = beginsWith(
  `(?!.* (?:is up to|depends on)\\b)${ASKING_WORD}`, // Where you work from is up to you
);
/** With a verb, which "So did I" lacks. */
const EN_AUX = beginsWith(
  `(?:${AUXILIARY}(?:n?['’]t)?|won['’]t)\\s+(?:${PRONOUN})\\s+\\w+`,
  `(?:is|are|was|were|does|did|has)${unless(
    'to|not|been|what|its|all', // Has to be done
    '(?:a )?(?:great|good|nice|fun|lot)', // Was nice talking to you
  )} \\w+ \\w+`,
  `(?:can|could|would|will|should|must) (?:${NOUN_BEGINS}) \\w+`,
  `(?:have|had)${unless('an?')}(?: \\w+){1,3} (?:been|\\w+ed)`, // Have a look, I marked it
  '(?:can|do|should) (?:\\w+ )?\\w{2,}s \\w+',
  `ever${unless('since|so')} \\w+`, // Ever since we moved
);
/** Behind a few words that name the circumstances: "In your opinion, what makes a good leader". */
const EN_OPENED_QUESTION = beginsWith(
  [
    `(?:${PREPOSITION}|apart|aside|other|based|compared|given|\\w+ing)`,
    // Over there you can see why it took so long
    `(?: (?!(?:i|we|you|they|he|she|it|${AUXILIARY})\\b)\\w+){1,7}?`,
    `(?<! ${PREPOSITION})[,，]? `, // Based on what makes sense, we decide
    oneOf(
      `(?:what|how|why)${unless(
        `${PRONOUN}|the|people|counts`, // With us, what counts is the team
      )} \\w+`,
      `(?:which|who|when|where)(?: \\w+)? ${AUXILIARY} (?:the|${PRONOUN})`,
      // In this team, should you need help, just ask
      `(?!should you)${AUXILIARY} (?:you|your|we|there|it|they) \\w+`,
      'describe|explain|tell me',
    ),
  ].join(''),
);
/** Behind what comes before it: "If you joined us, what would you change?" */
const EN_LATE_QUESTION = anywhere(
  [
    '(?<!\\btell you )', // Let me tell you what is this role about
    '\\b(?!how do you say)', // A, how do you say, workshop
    `(?:what|how|why|when|where)(?:['’]s| ${AUXILIARY}) (?:the|an?|${PRONOUN})\\b`,
  ].join(''),
  '\\bhow \\w+ (?:is|are) you|\\bwho would (?:it|he|she|they)\\b',
  `\\bwhich one ${AUXILIARY} (?:you|it)\\b`,
  '\\b(?:do|did|would) you (?!say)\\w|\\bhave you ever\\b|\\b(?:is|are) there (?:any|something)',
  '^(?:if|suppose) .*\\bwhat (?:happens|would)\\b|\\bwhat (?:made you|about your?)\\b',
  '\\bwhat (?:now|then|with)$|\\band why$',
  `[,，] ?(?:(?:so|and|but) )?(?:what|how|why)${unless(
    `${PRONOUN}|the|people|an?|counts`, // You know how it is, how people are
  )} \\w`,
  "[,，] ?(?:is|does|would|should|could)(?:n['’]t)? (?:it|that|they|he|she) \\w",
  [
    `(?<!${oneOf(
      '\\b(?:i|you|we|they|what|how)', // As you can you will see
      '\\bonly|^only(?: \\w+){1,4}', // Only then can you leave
    )} )`,
    '\\b(?:can|could|will|(?<!s )(?:are|were)) you ', // The next steps are you meet us
    '(?!(?:know|hear)\\b)\\w', // It will you know be fine
  ].join(''),
);
/** What is asked for by its name alone: "Any hobbies", or "Your greatest failure". */
const EN_NAMED = new RegExp(
  `^${oneOf(
    // Any questions, just ask
    '(?:got )?any(?:thing else| other| questions?| \\w+ questions)(?!.*[,，]| just)\\b.*',
    'any (?:\\w+ )?(?:idea|chance)\\b.*',
    'any (?:\\w+ ){0,2}(?:experience|feedback|reason|\\w{3,}(?<!work|need|goe)s)' + // Any day works
      '(?: (?:with|in|for|about|to|on|from|of|over|at|so far)\\b[^,，]*)?',
    "anything you(?:['’]d| would| did).*|questions for (?:me|us)",
    '(?:your |the )?(?:biggest|greatest|worst|proudest|favou?rite|current|expected) \\w+',
    'your (?:\\w+ )?(?:role|background|strengths?|weakness(?:es)?|salary|experience|studies)',
    'strengths(?: and weaknesses)?|salary expectations?|notice period|reasons? for leaving.*',
    '(?:time|space) complexity(?: of .*)?|(?:the )?(?:main |key )?differences? between (?!.* is ).*',
    '(?:types|advantages|disadvantages|pros and cons|benefits|examples) of (?!.* are ).*',
  )}$`,
  'i',
);

const SOFTENER = oneOf(
  'please|now|first|next|then|go ahead and|feel free to|could you please|try to|just',
  '(?:maybe|perhaps)(?: you (?:can|could))?|(?:start|begin) by',
);
/** With what exercises are about, which "Merge requests are reviewed" lacks. */
const EXERCISE = [
  oneOf(
    'add|build|check|convert|count|create|delete|detect|determine|find|fix|flatten|generate|insert',
    'invert|merge|move|multiply|print|remove|replace|return|rotate|search|sort|split|swap|validate',
  ),
  unless('it|to|your'), // Add it to the list
  '(?: [\\w-]+){0,6}? ',
  oneOf(
    'array|string|list|tree|number|integer|matrix|graph|node|stack|queue|function|class|table',
    'query|word|character|element|column|row|zero|duplicate|variable|subset|parenthese|limiter|sum',
  ),
  's?(?!.* (?:chat|email))', // Check the list in the chat
].join('');
const REQUEST = oneOf(
  'explain|describe|introduce|elaborate|expand on|go over|go through|sum up|say (?:more|a bit)',
  'compare|contrast|define|summari[sz]e|analy[sz]e|differentiate|distinguish|illustrate|interpret',
  'implement|reverse|calculate|compute|sketch|draw|optimi[sz]e|debug|solve|derive|prove|sort the',
  'justify|brainstorm|prioriti[sz]e|critique|help me understand',
  '(?:walk|talk|take|run) (?:me|us) (?:through|back)|walk through',
  '(?:talk|speak)(?: to (?:me|us)| a (?:little|bit))? about',
  '(?:convince|sell|teach|persuade|pitch) (?:me|us)|(?:sell|pitch) .* to (?:me|us)',
  'rate (?:your|yourself)|(?:pick|choose) (?:one|an?|any|your)|(?:start|begin) with your',
  '(?:state|mention|outline|provide|discuss|defend|rank|value|plan) (?:the|an?|some|your|this)',
  '(?:recall|think (?:of|about)) (?:an?|one) (?:time|situation|moment|occasion)|a time (?:when )?you',
  "let['’]s (?:talk about|discuss)|let us talk about",
  "let['’]s (?:start|begin|hear|go (?:over|through))(?: with| about)? (?:your|an? (?:short|quick))",
  "(?:what )?(?:(?:i|we)(?:['’]d| would) like|i want) you to",
  'i (?:wonder|was wondering|was hoping) (?:how |why |what )?you',
  'my question (?:is|would be) (?:how|why)',
  "(?:i['’]m|i am|we['’]re) (?:just )?(?:curious|wondering|interested (?:in|to hear) (?:how|why|your))" +
    "(?!\\W*(?:$|because\\b|that['’]s all\\b|by|out))", // I'm just curious, because we had that, too
  `(?:tell|telling|show|give) (?:me|us)${unless(
    '(?:an?|one|a few) (?:sec|second|min|minute|moment)s?', // Give me a second
    "if (?:i|you (?:need|can['’]t))|when you(?:['’]re| are) (?:ready|done)", // Tell me when you're ready
    'about it$', // Tell me about it
  )}`,
  'give (?:\\w+ )?(?:examples?|reasons?)',
  `share${unless('(?:your|the) (?:screen|link)')}`, // Share your screen
  `write${unless('(?:that|it) down|to (?:me|us)|access')}`, // Write to me if anything comes up
  `find${unless(
    '(?:us|me) (?:on|in|at)', // Find us on the third floor
    'the \\w+ in the chat', // Find the task in the chat
    'an? (?:quiet|seat|chair|room)', // Find a quiet place
  )}`,
  `(?:design|list|name|estimate)(?!(?: (?!what)\\w+)? (?:is|are)\\b)`, // List price is what we show
  'given (?:an?|two)(?!.* would\\b)', // Given a choice, I would stay
  `check (?:if|whether)${unless('you')}`, // Check if you can see the chat
  EXERCISE,
);
const EN_IMPERATIVE = beginsWith(`(?:${SOFTENER}[\\s,]+){0,3}${REQUEST}`);
/** Behind an answer or a name: "Nice to meet you, James, so tell me a bit about yourself". */
const EN_LATE_REQUEST = anywhere(
  [
    '(?:[,，] ?(?:and )?|\\b(?:so|now|please|then) |^(?:hi|hello|thanks|thank you) (?:\\w+ )?)',
    '(?:tell me (?:(?:a|little|bit|more) ){0,3}(?:about|your|why)|(?:walk|talk|take) me through)\\b',
  ].join(''),
);
/** Anywhere, since it often follows the reason: "You led a team, and I want to understand how". */
const EN_WISH = anywhere(
  "\\b(?:i want|(?:i|we)(?:['’]d| would) (?:like|love|be (?:curious|interested)))" +
    ' to (?:hear|know|understand) (?!from|for)', // We'd love to hear from you
);
/**
 * For the server to tell: "How we handle errors" asks, or ends "I'll show you…" after a breath,
 * and "Imagine I'm a customer" is all that is asked, or begins a case.
 */
const EN_UNSURE = beginsWith(
  asLearnersAsk('what|how|why|when|where|who', '\\w+'),
  '(?:what|how|why|which) (?!i |we )\\w+|make (?:it|this)|say (?:an?|the|you|your)',
  '(?:can|could|should|would|do|have) \\w+ \\w+|\\w+(?: \\w+){0,2} (?:or|versus) \\w+',
  'imagine|suppose|pretend|merge|count|return|remove|delete',
  `given${unless('that')}`, // Given that we are late, I will be quick
  `sort${unless('of')}`, // Sort of like a startup
);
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
    .map((clause) => withoutLeadIns(clause).replace(/(?<!\W)\W+$/, ''))
    .filter(Boolean);
}

function cueOf(clause: string): 'interrogative' | 'imperative' | undefined {
  const asks = [EN_WH, EN_AUX, EN_OPENED_QUESTION, EN_LATE_QUESTION, EN_NAMED].some((pattern) =>
    pattern.test(clause),
  );
  if (asks) return 'interrogative';
  const requests = [EN_IMPERATIVE, EN_LATE_REQUEST, EN_WISH].some((pattern) =>
    pattern.test(clause),
  );
  return requests ? 'imperative' : undefined;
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
