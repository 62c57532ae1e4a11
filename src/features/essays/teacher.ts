// The record of a teacher who corrects essays.
import { number, shape, text, withRest } from '@/api/read';

export const readTeacher = withRest(
  shape({
    id: number,
    tchName: text,
    tchOpenid: text,
    /** The school region that the teacher serves. One that begins with "396" stands for the economics exam. */
    tchArea: text,
    /** Where the teacher was admitted, and for which major. */
    tchSchool: text,
    tchMajor: text,
    bachelorMajor: text,
    /** Whose writing course the teacher followed. */
    writingInfo: text,
    tchIntro: text,
    /** The students' ratings of care and of speed, from 0 to 5. */
    profIndex: number,
    resIndex: number,
    /** The teacher's own scores in the joint exam and in English. */
    gzScore: number,
    enlScore: number,
    avatar: text,
    /** 1 barred from taking jobs, 2 not a correction teacher; any other value may take jobs. */
    ifLimit: number,
    /** Which jobs the teacher may take: 0 none, 1 both types, 2 fine only, 3 simple only. */
    correctAuth: number,
  }),
);
export type TeacherProfile = ReturnType<typeof readTeacher>;

export type Stars = Pick<TeacherProfile, 'profIndex' | 'resIndex'>;

/** The values are counted in tenths first, because (4.3 + 4) / 2 falls just short of 4.15 in binary. */
const halfway = (index: number, stars: number) => Math.round((Math.round(index * 10) + stars * 10) / 2) / 10;

/** A rating moves each of the teacher's two indexes halfway towards its stars. */
export const indexesAfter = (teacher: Stars, stars: Stars): Stars => ({
  profIndex: halfway(teacher.profIndex, stars.profIndex),
  resIndex: halfway(teacher.resIndex, stars.resIndex),
});
