/*
 * Loads the exam point trees and names the loader's return type.
 */
import { useLoaded } from '@/api/loaded';
import { getSubjectExamPoints } from './inputQueApi';

export const useExamPointTrees = () => useLoaded(getSubjectExamPoints, '考点加载失败，请重试');

export type LoadedTrees = ReturnType<typeof useExamPointTrees>;
