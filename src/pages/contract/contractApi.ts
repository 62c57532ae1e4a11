// The requests of the contract pages.
import { readPage } from '@/api/pages';
import { flag, text } from '@/api/read';
import { systemUrl } from '@/api/roots';
import { service } from '@/api/service';
import { asOwner, currentOwner, readUser } from '@/api/user';
import { readContractRecord, type ContractField, type ContractRecord } from '@/features/contracts/contract';

const system = service(systemUrl);

export const PAGE_SIZE = 12;

export async function fetchContracts(page: number) {
  const path = `/api/contract/userSignRecord/pageByItems/${page}/${PAGE_SIZE}`;
  return readPage(await system.post(path, { userOpenid: currentOwner() }, asOwner()), readContractRecord);
}

/** Resolves with "OK", or with the reason why no code was sent. */
export const sendContractCode = async (): Promise<string> =>
  text(
    await system.get(`/user/code/sendCode/4/${encodeURIComponent(readUser().phonenumber)}`, {}, asOwner()),
  );

/** Resolves with whether the code is right. A code that has passed passes again until a contract is finished. */
export const checkContractCode = async (inputCode: string): Promise<boolean> =>
  flag(
    await system.post('/user/code/veryContractCode', { phone: readUser().phonenumber, inputCode }, asOwner()),
  );

/** The service signs a contract once, however often this is sent. */
export const finishContract = ({ id, contractBeforeUrl }: ContractRecord, fields: ContractField[]) =>
  system.post(
    '/api/contract/userSignRecord/finishSignContract',
    { signId: id, fields, fileUrl: contractBeforeUrl },
    { ...asOwner(), accepts: flag },
  );
