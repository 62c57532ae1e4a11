// The requests with which staff list and delete the students' exam records.
import { readPage } from '@/api/pages';
import { flag, number, shape, text } from '@/api/read';
import { examUrl } from '@/api/roots';
import { service } from '@/api/service';

const exam = service(examUrl);

const readExamRecord = shape({ id: number, paperName: text, userOpenid: text });
export type ExamRecord = ReturnType<typeof readExamRecord>;

/** An empty account id lists the records of all students. */
export const fetchExamRecords = async (page: number, userOpenid: string) =>
  readPage(await exam.get(`/api/exam/userTest/pageByOpenid/${page}/8`, { userOpenid }), readExamRecord);

export const removeExamRecord = ({ id }: ExamRecord) =>
  exam.delete(`/api/exam/userTest/removeById/${id}`, {}, { accepts: flag });
