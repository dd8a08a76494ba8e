import type { ExamClub } from './examApi'

/** A club that is meant itself keeps all its games, any other only those that are. */
export function searchExamClubs(clubs: readonly ExamClub[], query: string): ExamClub[] {
  const wanted = query.trim().toLowerCase()
  const isMeant = ({ name }: { name: string }) => name.toLowerCase().includes(wanted)
  return clubs
    .map((club) => (isMeant(club) ? club : { ...club, games: club.games.filter(isMeant) }))
    .filter((club) => isMeant(club) || club.games.length > 0)
}
