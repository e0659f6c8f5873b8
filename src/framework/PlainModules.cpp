/*
 * Defines the class records of two modules without behaviour of their own.
 */
#include "framework/PlainModules.h"

namespace game {

const ClassOf<FsmModule, Module> FsmModule::s_Class{"FsmModule"};
const ClassOf<NetworkModule, Module> NetworkModule::s_Class{"NetworkModule"};

}  // namespace game
