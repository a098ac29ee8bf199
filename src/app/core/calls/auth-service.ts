import { Service } from '@angular/core';
import { authOperations } from './auth-operations.ts';
import type { Call } from './call.ts';
import { serviceOf } from './service.ts';

/** Sign-in, the records of the session, and the permissions of a screen. */
@Service()
export class AuthService extends serviceOf(authOperations) {
  override Logout = (): Call => {
    localStorage.removeItem('userToken');
    return super.Logout();
  };
}
