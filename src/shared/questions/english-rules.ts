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
const anywhere = (...phrases: string[]) => new RegExp(`\\b${oneOf(...phrases)}\\b`, 'i');

const EN_WORD = /[a-z]+(?:['’][a-z]+)?/gi;

const LEAD_IN = oneOf(
  'um+|uh+|er+|hmm+|so|and|but|okay|ok|alright|all right',
  'well|now|then|right|great|cool|sure|yeah|yes',
  'approximately|exactly|roughly|(?:my |(?:first|next|last|another) )*question(?: is)?',
);
const EN_LEAD = new RegExp(`^(?:${LEAD_IN}\\b[\\s,，.…-]*)+`, 'i');

const AUXILIARY = oneOf(
  'can|could|would|will|do|does|did|have|has|had|is|are|was|were|should|shall|may|might|must',
);
const PRONOUN = 'you|we|i|they|he|she|it|this|that|these|those|there|your|someone|anyone|one';
const NOUN_BEGINS = 'the|an?|my|our|all|people|children|(?:wo)?men|\\w{2,}(?:s|body)';
const PREPOSITION = 'in|on|at|by|for|from|to|over|with|without|under|after|besides|since|until';

const EN_QUESTION = beginsWith(
  'what|how|why|which|who|whom|whose|ever \\w+',
  `(?:when|where)(?:$|['’]s|(?: (?:else|exactly))? ${AUXILIARY})`,
  `(?:${PREPOSITION}|like) (?:what|which|whom|how)`,
  `${AUXILIARY}(?:n?['’]t)? (?:${PRONOUN}|${NOUN_BEGINS}) \\w+`,
  '(?:is|are|was|were|does|did|has) \\w+ \\w+',
);
/** What begins like a question, and is none. Beside each entry stands the remark that needs it. */
const EN_NO_QUESTION = beginsWith(
  'what an?', // What a nice office
  '(?:what|which) (?:i|we)', // What I mean by that
  '(?:how|why) (?:i|we)(?! (?:can|should|use|need) )', // How we handle errors
  // How it works is you get a ticket
  `(?:what|how|why) (?:${PRONOUN}|people|the \\w+) \\w+(?: \\w+){0,3} (?:is|was) \\w+`,
  // What makes us different is the service
  'what (?:comes|counts|happen\\w+|matters|\\w+ (?:me|us))(?: (?!if|when)\\w+){0,3} (?:is|was)',
  'how (?:funny|interesting|lovely|nice)(?! (?:is|was|were))', // How nice
  'which (?:is|was)(?! (?:the|your|it|more|\\w+er)\\b)', // Which is why I'm asking
  'which (?:means|\\w+s (?:me|us))', // Which brings me to the next point
  `\\w+ what (?:${PRONOUN})`, // From what I hear
  '.* (?:is up to|depends on)', // What time you start is up to you
  '(?:did|is|was|has) (?:been|not|to|(?:a )?(?:good|great|lot|nice))', // Has to be done
  '(?:have|had) an?', // Have a seat
  'ever (?:since|so)', // Ever since we moved
);
/** A few words that name the circumstances: "In your opinion", "Besides money". */
const OPENING = [
  `^(?:${PREPOSITION}|apart|other|based|compared|given|if|\\w+ing)`,
  `(?:,? (?!(?:i|we|you|${AUXILIARY})\\b)\\w+){1,7}?`, // From here you see what makes it special
  '(?<! (?:on|of)),?', // Based on what makes sense, we decide
].join('');
/** Behind a comma, and behind such an opening also without one. */
const EN_OPENED_QUESTION = new RegExp(
  `(?:,|${OPENING}) (?:(?:so|and|but|then) )?${oneOf(
    // You know how it is, how people are
    `why|(?:what|how) (?!(?:${PRONOUN}|the|people|to|counts)\\b)\\w+`,
    // In this team, should you need help, just ask
    `(?!should you|can you hear)${AUXILIARY}(?:n['’]t)? (?:${PRONOUN}) \\w+`,
  )}\\b`,
  'i',
);
/** Anywhere, also where a recogniser sets no comma: "If you joined us what would you change". */
const EN_LATE_QUESTION = anywhere(
  [
    '(?<!\\btell you )', // Let me tell you what is this role about
    '(?!how do you say)', // A how do you say workshop
    `(?:what|how(?: much)?|why|when|where|which one)(?:['’]s| ${AUXILIARY}) (?:the|${PRONOUN})`,
  ].join(''),
  'is there any\\w*|(?:what now|then what|and why)$',
  [
    '(?<!\\b(?:i|you|we|they|what|how|steps) )', // As you can you will see, the next steps are you meet us
    '(?<!\\bonly |^only(?: \\w+){1,4} )', // Only then can you leave
    '(?!(?:can|could|will|are|were) you (?:know|hear)\\b)', // It will you know be fine
    '(?:do|did|would|can|could|will|are|were) you \\w+',
  ].join(''),
);
/** What is asked for by its name alone: "Any hobbies", or "Your greatest failure". */
const EN_NAMED = new RegExp(
  `^(?:got )?${oneOf(
    // Any questions just ask
    'any(?!.* just )(?:thing else| other| idea| chance| questions?)\\b[^,，]*',
    'any (?:\\w+ )?(?:experience|reason|\\w{3,}(?<!work|need|goe)s)' + // Any day works
      `(?: (?:about|${PREPOSITION}) [^,，]*)?`,
    'anything you(?! (?:say|need)).*|questions for (?:me|us)', // Anything you need, just ask
    '(?:your )?(?:biggest|greatest|worst|favou?rite|current|expected|preferred) \\w+(?: \\w+)?',
    'your (?:\\w+ )?(?:role|background|strengths?|weakness(?:es)?|salary|experience|studies)',
    'your (?:\\w+ )?(?:achievement|goals|hobbies|interests|philosophy|process|style)|notice period',
    '(?!we )(?:\\w+ ){1,3}versus(?: \\w+){1,3}', // We compared Java versus Go
    'strengths(?: and weaknesses)?|salary expectations?|reasons? for leaving.*',
    // The difference between us and others is the speed
    '(?:time|space) complexity(?: of .*)?|(?:the )?differences? between (?!.* is ).*',
    `(?:the )?${oneOf(
      'types|levels|features|functions|components|steps|signs|effects|importance|benefits',
      '(?:advantages and )?disadvantages|advantages|applications|limitations|pros and cons',
    )} of (?!.*\\b(?:are|can|is|vary|will)\\b).*`, // The importance of this role is growing
  )}$`,
  'i',
);

const SOFTENER = oneOf(
  'please|now|first|next|then|finally|go ahead and|feel free to|could you please|try to|just',
  '(?:maybe|perhaps)(?: you (?:can|could))?',
);
const EN_SOFTENERS = new RegExp(`^(?:${SOFTENER} )+`, 'i');
const EXERCISE = oneOf(
  'add|build|check|clone|compress|convert|count|create|delete|detect|determine|display|evaluate',
  'fetch|flatten|generate|insert|invert|merge|move|multiply|normali[sz]e|print|refactor|remove',
  'replace|retrieve|return|review|rotate|search|select|sort|split|swap|test|traverse|validate',
);
const EXERCISE_MATTER =
  'array|string|list|tree|node|number|integer|matrix|class|row|column|word|zero|subset|parenthese' +
  '|character|code|customer|element|employee|function|graph|path|pattern|record|table|variable';
const EN_REQUEST = beginsWith(
  'explain|describe|introduce|elaborate|expand on|go over|go through|sum up|say (?:more|a bit)',
  'compare|contrast|define|summari[sz]e|analy[sz]e|differentiate|distinguish|illustrate|interpret',
  'implement|reverse|calculate|compute|sketch|draw|optimi[sz]e|debug|solve|derive|prove|justify',
  'design|list|name|estimate|share|write|find|brainstorm|prioriti[sz]e|critique|sort the',
  'redesign|serialize|simulate|demonstrate|role[ -]?play|guess how|come up with (?:an?|some|three)',
  '(?:build|create) an? (?!.*(?:account|file|profile))', // Create an account first
  '(?:tell|show|give) (?:me|us)|(?:walk|talk|take|run) (?:me|us) (?:through|back)|walk through',
  '(?:talk|speak)(?: to (?:me|us)| a (?:little|bit))? about',
  'convince|persuade|pitch|sell|teach (?:me|us)|help me understand',
  'rate (?:your|yourself)|(?:pick|choose) (?:one|an?|any)|(?:start|begin) with your',
  '(?:defend|discuss|mention|outline|state) (?:the|an?|some|your)',
  '(?:provide|recall|identify|think (?:of|about)) an? (?:example|occasion|situation|time)',
  'give (?:\\w+ )?(?:examples?|reasons?)|check (?:if|whether)|given (?:an?|two) (?!choice)',
  "let(?:['’]s| us) (?:talk about|discuss)",
  "let['’]s (?:start with|hear|hear about|go through) (?:your|an? (?:short|quick))",
  "(?:what )?(?:(?:i|we)(?:['’]d| would) like|i want) you to|i wonder \\w+ you",
  "(?:i|we)(?:['’]\\w+| am| was) (?:just )?(?:curious|wondering|interested in (?:how|your))",
  `${EXERCISE} (?!it\\b)(?:[\\w-]+ ){0,6}?(?:${EXERCISE_MATTER})s?`, // Add it to the list
);
/** What begins like a request, and is none. */
const EN_NO_REQUEST = beginsWith(
  // I'm just curious, because we had that, too
  "i.*(?:curious|wondering)(?=$| (?:about that|because|that['’]s all|by|out))",
  'give \\w+ (?:an?|one|a few) (?:second|minute|moment)s?', // Give me a second
  "tell me (?:about it$|if (?:i|you need)|when you['’]re)", // Tell me when you're ready
  'share (?:your|the) (?:screen|link)', // Share your screen
  'write (?:(?:that|it) down|to (?:me|us)|access)', // Write to me if anything comes up
  'find (?:(?:us|me) (?:in|on)|an? (?:quiet|seat|chair))', // Find us on the third floor
  '\\w+(?: (?!me|us|wh|how)\\w+)? (?:is|are)', // List price is what we show
  '(?:check|find) .* (?:chat|email)', // Check the list in the chat
);
/** Behind an answer or a name: "Nice to meet you, James, so tell me a bit about yourself". */
const EN_LATE_REQUEST = anywhere(
  '(?:tell|(?<!for )telling) me (?:(?:a|little|bit|more) ){0,3}(?:about(?! it$)|your)',
  'describe your(?:self)?|(?:walk|talk|take) me through',
  "(?:i want|(?:i|we)(?:['’]d| would) (?:like|love|be (?:curious|interested)))" +
    ' to (?:hear|know|understand) (?!from|for)\\w+', // We'd love to hear from you
);
/**
 * For the server to tell: "How we handle errors" asks, or ends "I'll show you…" after a breath,
 * and "Imagine I'm a customer" is all that is asked, or begins a case.
 */
const EN_UNSURE = beginsWith(
  '(?:what|how|why|which)(?!.* (?:is|was)\\b)',
  '(?:can|could|should|would|say|make) \\w+ \\w+|\\w+(?: \\w+){0,2} or \\w+',
  // Given that we are late, I will be quick
  `imagine|suppose|pretend|given (?!that)|${EXERCISE}`,
);
const EN_FOR_EVERYBODY = anywhere(
  '(?:about|introduce) yourself(?<!\\b(?:what|how)\\b[^.?!]*)',
  'questions (?:do you have )?for (?:me|us)',
  'any (?:\\w+ )?questions(?: from your (?:side|end))?(?=\\W*$)',
  "anything (?:else )?you(?:['’]d| would) like to (?:ask|know)(?: me| us)?(?=\\W*$)",
);

/** Whoever explains something ends on them, so alone they leave the server to tell. */
const EN_TAG_END = new RegExp(
  `, (?:right|you know|(?:${AUXILIARY}|wo)(?:n?['’]t)? (?:i|we|they|he|she|it|this|that|there))\\?$`,
  'i',
);

const EN_SELF_OR_GREETING = beginsWith(
  'hi|hello|hey|good (?:morning|afternoon|evening)|(?:nice|great|good) to (?:meet|see)',
  "thanks?(?: you)? for|thank you|let me|i'm|i am|i'll|i will|i've",
  "we're|we are|we'll|we will|we've|our|my|this is|here's|see you",
);

/** As they read without spaces and apostrophes. */
const EN_FILLERS = new RegExp(
  `^${oneOf(
    'okay|ok|right|sure|yes|yeah|yep|yup|mm|mhm|uhhuh|hmm|gotit|isee|cool|great|nice|perfect|good',
    'thanks|thankyou|makessense|thatmakessense|soundsgood|alright|allright',
    'interesting|thatsinteresting|awesome|understood|fair|fairenough|ohreally|(?:oh)?isthatso',
  )}$`,
);

const CONNECTOR = oneOf(
  'and|or|but|so|because|then|also|with|for|to|of|in|on|at|the|a|an|like|about|if|when|which',
);
const EN_CONNECTOR_TAIL = new RegExp(`\\b${CONNECTOR}$`, 'i');
const EN_CONTINUE_HEAD = beginsWith(
  'and|also|plus|for example|for instance|like|specifically|in particular',
  'especially|or|then|with|including',
);
const EN_SUPPLEMENT_HEAD = beginsWith(
  'i mean|what i mean is|i meant|to clarify|in other words|sorry|let me rephrase',
  'to be (?:more )?specific|more specifically|actually,? i meant|rather',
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

/** Recognisers set commas wherever a speaker hesitates, so most patterns do without. */
function cueOf(sentence: string): 'interrogative' | 'imperative' | undefined {
  const said = sentence.replace(/[\s,，]+/g, ' ');
  const asks =
    (EN_QUESTION.test(said) && !EN_NO_QUESTION.test(said)) ||
    EN_LATE_QUESTION.test(said) ||
    EN_OPENED_QUESTION.test(sentence) ||
    EN_NAMED.test(sentence);
  if (asks) return 'interrogative';
  const task = said.replace(EN_SOFTENERS, '');
  const requests =
    (EN_REQUEST.test(task) && !EN_NO_REQUEST.test(task)) || EN_LATE_REQUEST.test(said);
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
  const untagged = text.replace(EN_TAG_END, '');
  // "You've managed a team before, right?" wants more than a yes.
  const isTagged = untagged !== text && !/\byour?\b/i.test(untagged);
  const asked = hasQuestionEnd(text) && !isTagged;
  const reasons: ScoreReason[] = clauses(text).flatMap((clause) => cueOf(clause) ?? []);
  const strong =
    reasons.length > 0 || (asked && (wordCount >= 2 || EN_QUESTION.test(withoutLeadIns(text))));
  if (asked) reasons.push('question-mark');

  if (strong && (wordCount >= 2 || asked)) return { level: 'STRONG', reasons };
  const mayAsk = clauses(text).some(
    (clause) => EN_UNSURE.test(clause) || addressesListener(clause),
  );
  if (isTagged || (wordCount >= MIN_ADDRESSED_WORDS && mayAsk))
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
