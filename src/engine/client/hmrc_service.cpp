#include "engine/client/hmrc_service.h"

namespace quay {

HmrcService& hmrc_service() {
  static HmrcService service;
  return service;
}

}  // namespace quay
