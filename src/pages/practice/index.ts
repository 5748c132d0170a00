export { CareerAskCard, careerChoices } from './cards/career-ask-card';
export { InterviewRatingCard } from './cards/rating-card';
export { useCareerProfile } from './cards/use-career-profile';
