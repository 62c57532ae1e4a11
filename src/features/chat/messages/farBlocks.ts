// A chat's list tells the blocks of its answers when they are far from the screen.
import type { FarRows } from '@/components/states/farRows';
import type { InjectionKey, Ref } from 'vue';

export const farBlocksKey: InjectionKey<Ref<FarRows | undefined>> = Symbol('farBlocks');
