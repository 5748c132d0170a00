const EXPERIENCE_SEGMENTS = ['situation', 'action', 'result'] as const;
export type ExperienceSegment = (typeof EXPERIENCE_SEGMENTS)[number];

/**
 * One experience as a short story, which the candidate confirms or sets aside.
 * Dormant: no page shows these cards.
 */
export interface ExperienceCard extends Readonly<Record<ExperienceSegment, string>> {
  readonly id: string;
  readonly title: string;
  /** Company, role and year. */
  readonly meta: string;
  readonly status: 'draft' | 'confirmed' | 'unused';
}

type Cards = readonly ExperienceCard[];

export interface ExperienceCardsState {
  readonly cards: Cards;
  /** None when no draft is left. */
  readonly currentId: string | null;
}

export type ExperienceCardsEvent =
  | { type: 'load'; cards: Cards }
  | { type: 'select' | 'confirm' | 'unuse'; id: string }
  | { type: 'edit'; id: string; segment: ExperienceSegment; text: string };

interface ExperienceProgress {
  confirmed: number;
  total: number;
  done: boolean;
}

const isDraft = ({ status }: ExperienceCard): boolean => status === 'draft';

/** A story may lack its setting and its end, but not what the candidate did. */
function canConfirm({ action }: ExperienceCard): boolean {
  return action.trim() !== '';
}

/** The first draft after a card, once around the pile. */
function nextPendingId(cards: Cards, fromId: string): string | null {
  const at = cards.findIndex(({ id }) => id === fromId);
  const after = Math.max(at, 0) + 1;
  return [...cards.slice(after), ...cards.slice(0, after)].find(isDraft)?.id ?? null;
}

export function experienceCardsReducer(
  state: ExperienceCardsState,
  event: ExperienceCardsEvent,
): ExperienceCardsState {
  if (event.type === 'load') {
    return { cards: event.cards, currentId: event.cards.find(isDraft)?.id ?? null };
  }
  const card = state.cards.find(({ id }) => id === event.id);
  const changed = (change: Partial<ExperienceCard>): Cards =>
    state.cards.map((one) => (one === card ? { ...one, ...change } : one));
  const movedOn = (cards: Cards) => ({ cards, currentId: nextPendingId(cards, event.id) });

  switch (event.type) {
    case 'select':
      return card ? { ...state, currentId: card.id } : state;
    case 'edit': {
      const status = card?.status === 'confirmed' ? 'confirmed' : 'draft';
      return { ...state, cards: changed({ [event.segment]: event.text, status }) };
    }
    case 'confirm':
      return card && canConfirm(card) ? movedOn(changed({ status: 'confirmed' })) : state;
    case 'unuse':
      return movedOn(changed({ status: 'unused' }));
  }
}

export function experienceProgress(cards: Cards): ExperienceProgress {
  return {
    confirmed: cards.filter(({ status }) => status === 'confirmed').length,
    total: cards.length,
    done: cards.length > 0 && !cards.some(isDraft),
  };
}
